/*
 * Builds the phone's `files` on Expo's file objects. Each driver call turns a location into a URI
 * and acts on what is there. The journaling wrapper makes a `replace` out of `rename`, and
 * `FileSystem` adds the path rules and the turns on top.
 */
import { Directory, File, FileMode, Paths } from 'expo-file-system'
import { FileSystem } from './file-system'
import { type RenamingDriver, withJournaledReplace } from './journaled-replace'
import { phoneReader, uriOf } from './native-files.phone'
import type { FileSystemPort, Location } from './types'

const fileAt = (location: Location) => new File(uriOf(location))
const folderAt = (location: Location) => new Directory(uriOf(location))

const driver = {
  async stat(location) {
    const { exists, isDirectory } = Paths.info(uriOf(location))
    if (!exists) return null
    if (isDirectory) return { kind: 'directory' }
    const file = fileAt(location)
    return { kind: 'file', size: file.size, modifiedAt: file.lastModified ?? 0 }
  },
  async list(location) {
    const entries = folderAt(location).list()
    return entries.map((entry) => ({ name: entry.name, kind: entry instanceof Directory ? 'directory' : 'file' }))
  },
  makeDirectory: async (location) => folderAt(location).create({ intermediates: true, idempotent: true }),
  openReader: async (location) => phoneReader(fileAt(location)),
  async create(location) {
    const file = fileAt(location)
    file.create()
    const handle = file.open(FileMode.ReadWrite)
    return {
      write(bytes, offset) {
        // Writes start at the handle's own position, and a caller may go back to an earlier
        // offset, so it is set before each one.
        handle.offset = offset
        return handle.writeBytes(bytes)
      },
      close: async () => handle.close(),
    }
  },
  // The library's own way to overwrite deletes the target first.
  rename: (from, to) => fileAt(from).move(fileAt(to)),
  // Files and folders are deleted through different classes, so the kind has to be looked up
  // first.
  remove: async (location) => (Paths.info(uriOf(location)).isDirectory ? folderAt : fileAt)(location).delete(),
} satisfies RenamingDriver

export const files: FileSystemPort = new FileSystem(withJournaledReplace(driver))
