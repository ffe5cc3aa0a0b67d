import type { FilePath } from '@/platform/files/types'

export interface ShareOptions {
  mimeType: string
  /** The uniform type identifier, for Apple's systems. */
  uti?: string
  dialogTitle?: string
}

/** How a file leaves the app: by the phone's share sheet, or as the browser's download. */
export interface SharingPort {
  isAvailable(): Promise<boolean>
  /** Offers the file under its own name. Once this ends the file may be deleted; whether it was taken isn't known. */
  share(path: FilePath, options: ShareOptions): Promise<void>
}
