import { KeyedQueue, setUpOnce } from '@/core/async'
import { uniqueName } from '@/platform/environment/unique-name'
import { bytesOf } from './chunks'
import { isReserved, locate, parentOf } from './locate'
import { StagedWriter } from './staged-writer'
import {
  type FileDriver,
  FileError,
  type FileInfo,
  type FilePath,
  type FileReader,
  type FileSystemPort,
  type FileWriter,
  type FolderEntry,
  type Location,
} from './types'

/** The rules that hold on every platform, over the few calls that differ. */
export class FileSystem implements FileSystemPort {
  #driver: FileDriver
  #queue = new KeyedQueue()

  #prepare = setUpOnce(async () => {
    await this.#driver.recover?.()
    // Leftovers that can't go yet are no reason to refuse all files.
    await this.#removeAt(['temporary']).catch(() => {})
  })

  constructor(driver: FileDriver) {
    this.#driver = driver
  }

  stat(path: FilePath): Promise<FileInfo | null> {
    return this.#at(path, (location) => this.#driver.stat(location))
  }

  list(path: FilePath): Promise<FolderEntry[]> {
    return this.#at(path, async (location) => {
      if ((await this.#kindAt(location)) !== 'directory') return []
      const entries = await this.#driver.list(location)
      return entries.filter(({ name }) => !isReserved([...location, name])).sort((a, b) => (a.name < b.name ? -1 : 1))
    })
  }

  makeDirectory(path: FilePath): Promise<void> {
    return this.#at(path, (location) => this.#driver.makeDirectory(location))
  }

  read(path: FilePath): Promise<Uint8Array | null> {
    return this.#at(path, async (location) => {
      const reader = await this.#readerAt(location)
      return reader && bytesOf(reader)
    })
  }

  /** Holds the path's turn throughout, so that writes land in the order they were asked for. */
  write(path: FilePath, content: Uint8Array | AsyncIterable<Uint8Array>): Promise<void> {
    return this.#at(path, async (location) => {
      const writer = await this.#stage(path, (staged) => this.#replace(staged, location))
      try {
        for await (const chunk of content instanceof Uint8Array ? [content] : content) await writer.write(chunk)
        await writer.close()
      } finally {
        await writer.abort()
      }
    })
  }

  openReader(path: FilePath): Promise<FileReader | null> {
    return this.#at(path, (location) => this.#readerAt(location))
  }

  openWriter(path: FilePath): Promise<FileWriter> {
    return this.#at(path, () => this.#stage(path, (staged) => this.#at(path, (to) => this.#replace(staged, to))))
  }

  move(from: FilePath, to: FilePath, { overwrite }: { overwrite: boolean }): Promise<void> {
    // A move has its turn on both paths. It waits only for calls made before it, so two moves can't block each other.
    const sourceIsFree = this.#queue.run(from, () => {})
    const moved = this.#at(to, async (target) => {
      await sourceIsFree
      const source = locate(from)
      if ((await this.#kindAt(source)) !== 'file') throw new FileError('missing', from)
      if (!overwrite && (await this.#kindAt(target))) throw new FileError('exists', to)
      if (from !== to) await this.#replace(source, target)
    })
    // Its failure reaches the caller through the source's turn, which may come a moment later.
    moved.catch(() => {})
    return this.#queue.run(from, () => moved)
  }

  remove(path: FilePath): Promise<void> {
    return this.#at(path, async (location) => {
      // On the phone, an area's folder is shared with the system and the databases.
      if (location.length === 1) throw new FileError('invalid-path', path)
      await this.#removeAt(location)
    })
  }

  /** Waits for the calls made so far. */
  settled(): Promise<void> {
    return this.#queue.settled()
  }

  #at<T>(path: FilePath, job: (location: Location) => Promise<T>): Promise<T> {
    return this.#queue.run(path, async () => {
      const location = locate(path)
      await this.#prepare()
      return job(location)
    })
  }

  async #kindAt(location: Location): Promise<FileInfo['kind'] | undefined> {
    return (await this.#driver.stat(location))?.kind
  }

  async #readerAt(location: Location): Promise<FileReader | null> {
    return (await this.#kindAt(location)) === 'file' ? this.#driver.openReader(location) : null
  }

  async #removeAt(location: Location): Promise<void> {
    if (await this.#kindAt(location)) await this.#driver.remove(location)
  }

  async #stage(path: FilePath, publish: (staged: Location) => Promise<void>): Promise<FileWriter> {
    const staged: Location = ['temporary', uniqueName()]
    await this.#driver.makeDirectory(parentOf(staged))
    return new StagedWriter(path, {
      file: await this.#driver.create(staged),
      publish: () => publish(staged),
      discard: () => this.#removeAt(staged),
    })
  }

  async #replace(from: Location, to: Location): Promise<void> {
    await this.#driver.makeDirectory(parentOf(to))
    if ((await this.#kindAt(to)) === 'directory') throw new FileError('exists', to.join('/'))
    await this.#driver.replace(from, to)
  }
}
