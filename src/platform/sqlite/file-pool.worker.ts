import type { SAHPoolUtil, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { sleep } from '@/core/async'

const BUSY_PATIENCE_MS = 5000
const BUSY_PAUSE_MS = 50

const POOL_OPTIONS = {
  directory: 'databases',
  initialCapacity: 32,
  // Without this, SQLite answers a failed start by deleting every database.
  preserveOnInitFailure: true,
  forceReinitIfPreviouslyFailed: true,
  verbosity: 0,
} as const

function isBusy(error: unknown): boolean {
  return error instanceof DOMException && ['NoModificationAllowedError', 'InvalidStateError'].includes(error.name)
}

/** The files in the origin-private file system that hold all databases. */
export async function openFilePool(sqlite: Sqlite3Static): Promise<SAHPoolUtil> {
  const deadline = Date.now() + BUSY_PATIENCE_MS
  for (;;) {
    try {
      return await sqlite.installOpfsSAHPoolVfs(POOL_OPTIONS)
    } catch (error) {
      // The worker of a page that was just reloaded or closed holds its files a moment longer than the page its lock.
      if (!isBusy(error) || Date.now() > deadline) throw error
      await sleep(BUSY_PAUSE_MS)
    }
  }
}
