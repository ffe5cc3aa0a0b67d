import { blobReader } from '@/platform/files/blob-reader'
import type { PickedFile, PickersPort } from './types'

export interface Choice {
  accept: readonly string[]
  multiple: boolean
  camera?: boolean
}

function describe(file: File): PickedFile {
  const { name, type: mimeType, size, lastModified } = file
  // An address of the app's origin: nothing that can hold a script may be shown under it as a page.
  const uri = URL.createObjectURL(file.slice(0, size, 'application/octet-stream'))
  return { name, mimeType, size, lastModified, uri, openReader: async () => blobReader(file) }
}

/** All pickers over one file chooser, which needs no permission. */
export function createChooserPickers(choose: (choice: Choice) => Promise<File[]>): PickersPort {
  async function pick(limit: number, choice: Omit<Choice, 'multiple'>): Promise<PickedFile[]> {
    const chosen = await choose({ ...choice, multiple: limit > 1 })
    return chosen.slice(0, limit).map(describe)
  }

  return {
    pickFiles: ({ mimeTypes, multiple }) => pick(multiple ? Number.POSITIVE_INFINITY : 1, { accept: mimeTypes }),
    pickPhotos: ({ limit }) => pick(limit, { accept: ['image/*'] }),
    takePhoto: () => pick(1, { accept: ['image/*'], camera: true }),
    requestAccess: async () => true,
  }
}
