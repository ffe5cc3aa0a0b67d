import type { FileReader } from '@/platform/files/types'

/** Name and type are as the system reports them: either may be empty, and neither is to be trusted. */
export interface PickedFile {
  name: string
  mimeType: string
  size: number
  lastModified?: number
  /** An image view can show this for as long as the app runs. */
  uri: string
  /** What the phone's photo library and camera add. */
  photo?: { width: number; height: number; assetId?: string }
  openReader(): Promise<FileReader>
}

export interface PhotoOptions {
  /** From 0 to 1. Only the phone compresses. */
  quality: number
}

/** A picker that is cancelled gives no files. */
export interface PickersPort {
  pickFiles(options: { mimeTypes: readonly string[]; multiple: boolean }): Promise<PickedFile[]>
  pickPhotos(options: PhotoOptions & { limit: number }): Promise<PickedFile[]>
  /** Call `requestAccess('camera')` first. */
  takePhoto(options: PhotoOptions): Promise<PickedFile[]>
  requestAccess(to: 'camera' | 'photos'): Promise<boolean>
}
