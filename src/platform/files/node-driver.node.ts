/*
 * Carries out the file calls on Node's disk, below a root folder. Locations become paths by
 * joining their names, with no check here, so they must come from `locate` or be built in code.
 * Reads and writes carry their own offsets and share no position, so they need no queue.
 */
import { type FileHandle, mkdir, open, readdir, rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import type { FileDriver, FileInfo, FileReader, Location, OpenFile } from './types'

async function statOrNull(path: string): Promise<FileInfo | null> {
  try {
    const found = await stat(path)
    return found.isDirectory() ? { kind: 'directory' } : { kind: 'file', size: found.size, modifiedAt: found.mtimeMs }
  } catch (error) {
    const { code } = error as NodeJS.ErrnoException
    // ENOTDIR means that a file stands where the path needs a folder, as in `file/below`. Nothing
    // can exist there either.
    if (code === 'ENOENT' || code === 'ENOTDIR') return null
    throw error
  }
}

async function readerOf(handle: FileHandle): Promise<FileReader> {
  const { size } = await handle.stat()
  return {
    size,
    async read(offset, length) {
      // Of 200,000 bytes, a read of 9 at 199,998 gets room for 2, and one at 300,000 gets room for
      // none.
      const bytes = new Uint8Array(Math.max(0, Math.min(length, size - offset)))
      const { bytesRead } = await handle.read(bytes, 0, bytes.length, offset)
      // Should the file have shrunk since its size was taken, the unfilled rest of the buffer is
      // cut off.
      return bytes.subarray(0, bytesRead)
    },
    close: () => handle.close(),
  }
}

function writerOf(handle: FileHandle): OpenFile {
  return {
    async write(bytes, offset) {
      // A disk that fills up takes a part of the bytes first, and fails only on the rest.
      for (let done = 0; done < bytes.length; ) {
        done += (await handle.write(bytes, done, bytes.length - done, offset + done)).bytesWritten
      }
    },
    close: () => handle.close(),
  }
}

export function nodeFileDriver(root: () => string): FileDriver {
  const pathOf = (location: Location) => join(root(), ...location)
  return {
    stat: (location) => statOrNull(pathOf(location)),
    async list(location) {
      const entries = await readdir(pathOf(location), { withFileTypes: true })
      return entries.map((entry) => ({ name: entry.name, kind: entry.isDirectory() ? 'directory' : 'file' }))
    },
    makeDirectory: async (location) => void (await mkdir(pathOf(location), { recursive: true })),
    openReader: async (location) => readerOf(await open(pathOf(location), 'r')),
    // The `x` makes this fail on a name that is taken, rather than empty a file in use.
    create: async (location) => writerOf(await open(pathOf(location), 'wx')),
    replace: (from, to) => rename(pathOf(from), pathOf(to)),
    remove: (location) => rm(pathOf(location), { recursive: true, force: true }),
  }
}
