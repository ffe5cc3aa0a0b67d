/*
 * Records shared files in a list with their bytes, which are read before `share` ends, so an entry
 * stays whole when the file is deleted afterwards.
 */
import { files } from '@/platform/files'
import { locate, nameOf } from '@/platform/files/locate'
import { FileError } from '@/platform/files/types'
import type { ShareOptions, SharingPort } from './types'

/** A test reads this. */
export const sharedFiles: (ShareOptions & { name: string; bytes: Uint8Array })[] = []

export const sharing = {
  isAvailable: async () => true,
  async share(path, options) {
    const bytes = await files.read(path)
    if (!bytes) throw new FileError('missing', path)
    sharedFiles.push({ ...options, name: nameOf(locate(path)), bytes })
  },
} satisfies SharingPort
