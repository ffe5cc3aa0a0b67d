/*
 * Builds the browser's `files` on the origin's private file system. Handles are looked up anew for
 * each call, through helpers that first wait for the tab lock. New content goes into a scratch
 * file's stream and reaches its place by a move, so no journal is needed here.
 */
import { askToKeepStorage } from '@/platform/environment/keep-storage.web'
import { browserTabLock } from '@/platform/tab-lock/index.web'
import { blobReader } from './blob-reader'
import { FileSystem } from './file-system'
import { nameOf } from './locate'
import { fileAt, folderAt, folderOf } from './private-files.web'
import type { FileDriver, FileInfo, FileSystemPort, FolderEntry, Location } from './types'

/** Browsers can move a private file; the DOM types don't know yet. */
type MovableFile = FileSystemFileHandle & { move(folder: FileSystemDirectoryHandle, name: string): Promise<void> }

/**
 * A name that is missing and a name of the other kind both count as absent. Other failures pass
 * through.
 */
function nullIfAbsent(error: unknown): null {
  if (error instanceof DOMException && ['NotFoundError', 'TypeMismatchError'].includes(error.name)) return null
  throw error
}

/**
 * Asks for a file first. For a folder that lookup fails with a type mismatch, which becomes null,
 * and the second lookup finds it.
 */
async function stat(location: Location): Promise<FileInfo | null> {
  const file = await fileAt(location)
    .then((handle) => handle.getFile())
    .catch(nullIfAbsent)
  if (file) return { kind: 'file', size: file.size, modifiedAt: file.lastModified }
  return (await folderAt(location).catch(nullIfAbsent)) && { kind: 'directory' }
}

const driver = {
  stat,
  async list(location) {
    const entries: FolderEntry[] = []
    for await (const { name, kind } of (await folderAt(location)).values()) entries.push({ name, kind })
    return entries
  },
  makeDirectory: async (location) => void (await folderAt(location, true)),
  openReader: async (location) => blobReader(await (await fileAt(location)).getFile()),
  async create(location) {
    const stream = await (await fileAt(location, true)).createWritable()
    return {
      write: (bytes, position) => stream.write({ type: 'write', position, data: bytes as Uint8Array<ArrayBuffer> }),
      // The stream's bytes reach the file only on close; abort drops them.
      close: (keep) => (keep ? stream.close() : stream.abort()),
    }
  },
  async replace(from, to) {
    await ((await fileAt(from)) as MovableFile).move(await folderOf(to), nameOf(to))
    if (to[0] === 'documents') askToKeepStorage()
  },
  remove: async (location) => (await folderOf(location)).removeEntry(nameOf(location), { recursive: true }),
} satisfies FileDriver

const fileSystem = new FileSystem(driver)
// Gives the lock a way to wait for the file calls made so far.
browserTabLock.onClose(() => fileSystem.settled())

export const files: FileSystemPort = fileSystem
