import type { FileReader } from './types'

const CHUNK_BYTES = 65_536

/** The whole file, piece by piece. Closes the reader when the walk ends, fails or is left. */
export async function* chunksOf(reader: FileReader): AsyncGenerator<Uint8Array> {
  try {
    for (let offset = 0; offset < reader.size; offset += CHUNK_BYTES) yield await reader.read(offset, CHUNK_BYTES)
  } finally {
    await reader.close()
  }
}

/** The whole file at once. Closes the reader. */
export async function bytesOf(reader: FileReader): Promise<Uint8Array> {
  try {
    return await reader.read(0, reader.size)
  } finally {
    await reader.close()
  }
}
