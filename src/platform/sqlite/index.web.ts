/*
 * Reaches SQLite in the browser through one worker that serves all databases of the page. The
 * factory's connections are thin: a call becomes a message with the database's name. The worker
 * starts when a database is first opened or removed, and only once this tab owns the storage. When
 * the tab lock closes, the connections are closed first and the worker is stopped after them.
 */
import { askToKeepStorage } from '@/platform/environment/keep-storage.web'
import { browserTabLock } from '@/platform/tab-lock/index.web'
import { StorageHandedOverError } from '@/platform/tab-lock/types'
import { SQLiteConnectionFactory } from './connection-factory'
import type { SQLiteDriver } from './types'
import { WorkerClient } from './worker-client.web'
import type { WorkerConnection } from './worker-protocol'

let client: WorkerClient | undefined

async function runningWorker(): Promise<WorkerClient> {
  await browserTabLock.ownership()
  // No `await` lies between this test and the assignment, so calls arriving together share one new
  // worker.
  if (!client || client.isStopped) client = new WorkerClient()
  return client
}

async function keeping<T>(write: Promise<T>): Promise<T> {
  const result = await write
  askToKeepStorage()
  return result
}

function connect(worker: WorkerClient, name: string): WorkerConnection {
  return {
    executeScript: (sql) => worker.call(name, 'executeScript', sql),
    runStatement: (sql, params) => keeping(worker.call(name, 'runStatement', sql, params)),
    getFirstRow: (sql, params) => worker.call(name, 'getFirstRow', sql, params),
    getAllRows: (sql, params) => worker.call(name, 'getAllRows', sql, params),
    isInTransaction: () => worker.call(name, 'isInTransaction'),
    // An iterator can't be sent in a message, so the statements are collected first. If it throws,
    // nothing has been sent.
    runBatch: (statements, check) => keeping(worker.call(name, 'runBatch', [...statements], check)),
    close: () => worker.call(name, 'close'),
  }
}

const driver = {
  // The worker's file system has no shared memory; SQLite keeps a write-ahead log without it only under this lock.
  pragmas: 'PRAGMA locking_mode = EXCLUSIVE; PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL',
  async open(databaseName) {
    const worker = await runningWorker()
    await worker.call(databaseName, 'open')
    return connect(worker, databaseName)
  },
  async remove(databaseName) {
    await (await runningWorker()).call(databaseName, 'remove')
  },
} satisfies SQLiteDriver

export const sqliteConnections = new SQLiteConnectionFactory(driver)

// `finally` stops the worker even when a close fails, and calls still waiting are rejected with
// the given error.
browserTabLock.onClose(() => sqliteConnections.closeAll().finally(() => client?.stop(new StorageHandedOverError())))
