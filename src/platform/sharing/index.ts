/*
 * Offers a stored file through Expo's share sheet, by its own address and not as a copy.
 */
import { isAvailableAsync, shareAsync } from 'expo-sharing'
import { files } from '@/platform/files'
import { locate } from '@/platform/files/locate'
import { uriOf } from '@/platform/files/native-files.phone'
import { FileError } from '@/platform/files/types'
import type { SharingPort } from './types'

export const sharing = {
  isAvailable: isAvailableAsync,
  async share(path, { mimeType, uti, dialogTitle }) {
    // Whatever isn't a file fails as missing before the sheet opens.
    if ((await files.stat(path))?.kind !== 'file') throw new FileError('missing', path)
    await shareAsync(uriOf(locate(path)), { mimeType, UTI: uti, dialogTitle })
  },
} satisfies SharingPort
