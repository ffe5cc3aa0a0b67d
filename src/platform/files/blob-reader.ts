/*
 * Reads a Blob by position, fetching only the slice that was asked for.
 */
import type { FileReader } from './types'

export function blobReader(blob: Blob): FileReader {
  return {
    size: blob.size,
    read: async (offset, length) => new Uint8Array(await blob.slice(offset, offset + length).arrayBuffer()),
    close: async () => {},
  }
}
