/*
 * Picks files and photos through Expo's pickers and brings their answers into one shape. Each
 * returned address goes through `describe`, which fills in from the file itself what the picker
 * left out. Photos then get their dimensions and library id added. A cancelled picker has null
 * `assets`, which become an empty list.
 */
import { getDocumentAsync } from 'expo-document-picker'
import { File } from 'expo-file-system'
import {
  type ImagePickerResult,
  launchCameraAsync,
  launchImageLibraryAsync,
  UIImagePickerPreferredAssetRepresentationMode as Representation,
  requestCameraPermissionsAsync,
  requestMediaLibraryPermissionsAsync,
} from 'expo-image-picker'
import { phoneReader } from '@/platform/files/native-files.phone'
import type { PickedFile, PickersPort } from './types'

/**
 * Only null or undefined falls back to the file's own name and type; an empty text from the picker
 * stays.
 */
function describe(uri: string, name?: string | null, mimeType?: string): PickedFile {
  const file = new File(uri)
  return {
    uri,
    name: name ?? file.name,
    mimeType: mimeType ?? file.type,
    size: file.size,
    lastModified: file.lastModified ?? undefined,
    openReader: async () => phoneReader(file),
  }
}

function photosOf({ assets }: ImagePickerResult): PickedFile[] {
  return (assets ?? []).map(({ uri, fileName, mimeType, width, height, assetId }) => ({
    ...describe(uri, fileName, mimeType),
    photo: { width, height, assetId: assetId ?? undefined },
  }))
}

export const pickers = {
  async pickFiles({ mimeTypes, multiple }) {
    // An empty list of types means no restriction.
    const type = mimeTypes.length > 0 ? [...mimeTypes] : '*/*'
    // The copy in the cache gives the file API an address it can read right away.
    const { assets } = await getDocumentAsync({ type, multiple, copyToCacheDirectory: true })
    // The picker's `lastModified` comes after the spread, so it replaces the one read from the
    // cached copy.
    return (assets ?? []).map(({ uri, name, mimeType, lastModified }) => ({
      ...describe(uri, name, mimeType),
      lastModified,
    }))
  },
  async pickPhotos({ limit, quality }) {
    const result = await launchImageLibraryAsync({
      mediaTypes: 'images',
      quality,
      allowsMultipleSelection: limit > 1,
      selectionLimit: limit,
      orderedSelection: true,
      preferredAssetRepresentationMode: Representation.Compatible,
    })
    // Cut here as well, so the limit holds even if the system's picker lets more through.
    return photosOf(result).slice(0, limit)
  },
  takePhoto: async ({ quality }) => photosOf(await launchCameraAsync({ mediaTypes: 'images', quality })),
  async requestAccess(to) {
    const answer = await (to === 'camera' ? requestCameraPermissionsAsync() : requestMediaLibraryPermissionsAsync())
    return answer.granted
  },
} satisfies PickersPort
