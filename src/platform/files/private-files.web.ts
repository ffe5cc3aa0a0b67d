/*
 * Finds handles in the origin's private file system by walking down from its root, one name at a
 * time. Each walk first waits for the tab lock.
 */
import { browserTabLock } from '@/platform/tab-lock/index.web'
import { nameOf } from './locate'
import type { Location } from './types'

export async function folderAt(names: readonly string[], create = false): Promise<FileSystemDirectoryHandle> {
  await browserTabLock.ownership()
  let folder = await navigator.storage.getDirectory()
  for (const name of names) folder = await folder.getDirectoryHandle(name, { create })
  return folder
}

export function folderOf(location: Location): Promise<FileSystemDirectoryHandle> {
  return folderAt(location.slice(0, -1))
}

/**
 * `create` covers the file alone. Its folder must exist already, or the walk to it fails.
 */
export async function fileAt(location: Location, create = false): Promise<FileSystemFileHandle> {
  return (await folderOf(location)).getFileHandle(nameOf(location), { create })
}
