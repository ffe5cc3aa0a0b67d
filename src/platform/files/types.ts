/** "documents" is kept; the system may empty "cache"; "temporary" is emptied at each start. */
export const FILE_AREAS = ['documents', 'cache', 'temporary'] as const
export type FileArea = (typeof FILE_AREAS)[number]

/** An area and the names below it, joined by "/". No name is empty, "." or "..", or holds a backslash or NUL. */
export type FilePath = FileArea | `${FileArea}/${string}`

export type FileInfo = { kind: 'file'; size: number; modifiedAt: number } | { kind: 'directory' }

export interface FolderEntry {
  name: string
  kind: FileInfo['kind']
}

/** If the file is replaced meanwhile, a reader gives the old bytes or fails; it never mixes old and new. */
export interface FileReader {
  size: number
  /** Fewer bytes only where the file ends. */
  read(offset: number, length: number): Promise<Uint8Array>
  close(): Promise<void>
}

/** Nothing shows under the file's path before `close`, and then all of it. */
export interface FileWriter {
  /** Appends, or overwrites at `offset`. Once a write has failed, so do all later ones and `close`. */
  write(bytes: Uint8Array, offset?: number): Promise<void>
  close(): Promise<void>
  /** Drops what was written. Does nothing after `close`. */
  abort(): Promise<void>
}

/** Whatever writes makes the folders that are missing, and replaces a file in one step. */
export interface FileSystemPort {
  stat(path: FilePath): Promise<FileInfo | null>
  /** Sorted by code unit; empty for a missing folder. */
  list(path: FilePath): Promise<FolderEntry[]>
  makeDirectory(path: FilePath): Promise<void>
  read(path: FilePath): Promise<Uint8Array | null>
  /** Other calls on `path` wait for this one, so `content` must not make any. */
  write(path: FilePath, content: Uint8Array | AsyncIterable<Uint8Array>): Promise<void>
  openReader(path: FilePath): Promise<FileReader | null>
  openWriter(path: FilePath): Promise<FileWriter>
  /** Moves a file. */
  move(from: FilePath, to: FilePath, options: { overwrite: boolean }): Promise<void>
  /** A file, or a folder with all in it; a missing one is fine. Never a whole area. */
  remove(path: FilePath): Promise<void>
}

const PROBLEMS = {
  'invalid-path': 'Not a valid file path',
  missing: 'There is no such file',
  exists: 'Something else is already there',
  closed: 'The file is closed',
}

/** What the port itself refuses. Failures of the device (a full disk) pass through as they are. */
export class FileError extends Error {
  override name = 'FileError'
  readonly code: keyof typeof PROBLEMS
  readonly path: string

  constructor(code: keyof typeof PROBLEMS, path: string) {
    super(`${PROBLEMS[code]}: ${path}`)
    this.code = code
    this.path = path
  }
}

/** A path that was checked, split into its names. */
export type Location = readonly [FileArea, ...string[]]

export interface OpenFile {
  write(bytes: Uint8Array, offset: number): Promise<void>
  /** With `keep`, the bytes are stored when this ends. */
  close(keep: boolean): Promise<void>
}

/** What a platform provides. Except for `stat`, each call finds the kind of entry, and the folders, that it needs. */
export interface FileDriver {
  /** Puts right what a killed app left half done; runs before "temporary" is emptied. */
  recover?(): Promise<void>
  stat(location: Location): Promise<FileInfo | null>
  list(location: Location): Promise<FolderEntry[]>
  makeDirectory(location: Location): Promise<void>
  openReader(location: Location): Promise<FileReader>
  create(location: Location): Promise<OpenFile>
  /** Puts a file in the place of another, or of none, in one step. */
  replace(from: Location, to: Location): Promise<void>
  remove(location: Location): Promise<void>
}
