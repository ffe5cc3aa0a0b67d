/*
 * Maps locations to URIs on the phone and reads files there by position. Scratch files get a
 * folder of their own among the documents, so `temporary/a b` ends in `.nimbrel-temporary/a%20b`.
 */
import { type File, FileMode, Paths } from 'expo-file-system'
import { KeyedQueue } from '@/core/async'
import { PHONE_SCRATCH_FOLDER } from './locate'
import type { FileReader, Location } from './types'

export function uriOf([area, ...names]: Location): string {
  const root = (area === 'cache' ? Paths.cache : Paths.document).uri.replace(/\/$/, '')
  const folders = area === 'temporary' ? [PHONE_SCRATCH_FOLDER] : []
  // Unencoded, a `#`, `?` or `%` in a name would be taken as part of the URI's syntax.
  return [root, ...folders, ...names.map(encodeURIComponent)].join('/')
}

export function phoneReader(file: File): FileReader {
  const handle = file.open(FileMode.ReadOnly)
  const size = handle.size ?? file.size
  // The handle has one position, so its reads take turns.
  const queue = new KeyedQueue()
  return {
    size,
    read: (offset, length) =>
      queue.run(file.uri, () => {
        // A read past the end gives no bytes, and one that crosses it is cut short.
        if (offset >= size) return new Uint8Array()
        handle.offset = offset
        return handle.readBytes(Math.min(length, size - offset))
      }),
    // Takes its turn too, so reads asked for earlier still find the handle open.
    close: () => queue.run(file.uri, () => handle.close()),
  }
}
