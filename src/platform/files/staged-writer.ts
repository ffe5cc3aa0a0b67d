/*
 * Collects writes in a scratch file and publishes it on close. Calls take turns in one queue, and
 * each step turns the current state into the next. A step that fails discards the scratch file and
 * ends the writer: later writes and closes throw that same error.
 */
import { KeyedQueue } from '@/core/async'
import { FileError, type FilePath, type FileWriter, type OpenFile } from './types'

interface Stage {
  file: OpenFile
  publish(): Promise<void>
  discard(): Promise<void>
}

type State = { phase: 'open'; size: number } | { phase: 'failed'; error: unknown } | { phase: 'closed' }

/** Writes into a scratch file, which takes the place of `path` only when it is whole. */
export class StagedWriter implements FileWriter {
  #path: FilePath
  #stage: Stage
  #state: State = { phase: 'open', size: 0 }
  #queue = new KeyedQueue()

  constructor(path: FilePath, stage: Stage) {
    this.#path = path
    this.#stage = stage
  }

  write(bytes: Uint8Array, offset?: number): Promise<void> {
    return this.#advance(async (size) => {
      const start = offset ?? size
      await this.#stage.file.write(bytes, start)
      // Going back doesn't shrink the file: with 8 bytes written, 4 more at offset 0 leave the
      // size at 8, and the next write without an offset starts there.
      return { phase: 'open', size: Math.max(size, start + bytes.length) }
    })
  }

  close(): Promise<void> {
    return this.#advance(async () => {
      // The bytes must be complete in the scratch file before it takes the target's place.
      await this.#stage.file.close(true)
      await this.#stage.publish()
      return { phase: 'closed' }
    })
  }

  abort(): Promise<void> {
    return this.#queue.run(this.#path, async () => {
      // Does nothing after a close or a failure, so callers can abort in a `finally` whatever
      // happened before.
      if (this.#state.phase === 'open') await this.#drop(new FileError('closed', this.#path))
    })
  }

  #advance(step: (size: number) => Promise<State>): Promise<void> {
    return this.#queue.run(this.#path, async () => {
      if (this.#state.phase === 'failed') throw this.#state.error
      if (this.#state.phase === 'closed') throw new FileError('closed', this.#path)
      try {
        this.#state = await step(this.#state.size)
      } catch (error) {
        await this.#drop(error)
        throw error
      }
    })
  }

  /** What can't be cleared away now goes with the next start. */
  async #drop(error: unknown): Promise<void> {
    this.#state = { phase: 'failed', error }
    // When publishing was what failed, the file is closed already, so an error from this second
    // close is ignored.
    await this.#stage.file.close(false).catch(() => {})
    await this.#stage.discard().catch(() => {})
  }
}
