import { uniqueName } from '@/platform/environment/unique-name'
import { files } from '@/platform/files'
import { chunksOf } from '@/platform/files/chunks'
import { locate, nameOf } from '@/platform/files/locate'
import { fileAt } from '@/platform/files/private-files.web'
import { FileError, type FilePath } from '@/platform/files/types'
import type { SharingPort } from './types'

const DOWNLOAD_TIME_MS = 30 * 60_000

export const sharing: SharingPort = {
  isAvailable: async () => true,
  async share(path) {
    const reader = await files.openReader(path)
    if (!reader) throw new FileError('missing', path)
    // The browser reads the file in its own time and never says when it is done, so it gets a copy that stays a while.
    const copy: FilePath = `temporary/${uniqueName()}`
    await files.write(copy, chunksOf(reader))
    const file = await (await fileAt(locate(copy))).getFile()
    // Whatever it holds, it must never be shown as a page of the app's origin.
    const href = URL.createObjectURL(file.slice(0, file.size, 'application/octet-stream'))
    Object.assign(document.createElement('a'), { href, download: nameOf(locate(path)) }).click()
    setTimeout(() => {
      URL.revokeObjectURL(href)
      files.remove(copy).catch(() => {})
    }, DOWNLOAD_TIME_MS)
  },
}
