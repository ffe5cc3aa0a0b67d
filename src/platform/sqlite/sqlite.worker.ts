/*
 * Performs the page's requests on databases kept in a pool of files. A request names a database
 * and an operation: `open` and `remove` work on the pool, the others are methods of the open
 * connection. SQLite and the pool are set up when first needed, and `connections` holds what is
 * open.
 */
import './prepare.worker'
import loadSqlite from '@sqlite.org/sqlite-wasm'
import wasmUrl from '@sqlite.org/sqlite-wasm/sqlite3.wasm'
import { KeyedQueue, setUpOnce } from '@/core/async'
import { errorMessage } from '@/core/errors/error-message'
import { connect } from './connection.worker'
import { openFilePool } from './file-pool.worker'
import type { WorkerAnswer, WorkerConnection, WorkerRequest } from './worker-protocol'

/** An open database may yet take this many more of the pool's files: its log, and one to journal or sort in. */
const SPARE_FILES = 2

// The library takes this option, but leaves it out of its types.
const loadFrom = loadSqlite as (options: { locateFile(): string }) => ReturnType<typeof loadSqlite>
const getSqlite = setUpOnce(() => loadFrom({ locateFile: () => wasmUrl }))
const getPool = setUpOnce(async () => openFilePool(await getSqlite()))
/**
 * All opens share one key and so run one by one, because each reckons its files from the
 * connections opened before it.
 */
const opening = new KeyedQueue()
const connections = new Map<string, WorkerConnection>()

async function open(databaseName: string): Promise<void> {
  const pool = await getPool()
  // The 1 is the database's own file. With 3 files in the pool and 1 connection open, this
  // reserves 3 + 1 + 2 * 2 = 8.
  await pool.reserveMinimumCapacity(pool.getFileCount() + 1 + SPARE_FILES * (connections.size + 1))
  connections.set(databaseName, connect(await getSqlite(), new pool.OpfsSAHPoolDb(`/${databaseName}`)))
}

async function remove(databaseName: string): Promise<void> {
  const pool = await getPool()
  for (const suffix of ['-wal', '-journal', '']) pool.unlink(`/${databaseName}${suffix}`)
}

async function perform({ databaseName, operation, args }: WorkerRequest): Promise<unknown> {
  if (operation === 'open') return opening.run('pool', () => open(databaseName))
  if (operation === 'remove') return remove(databaseName)
  const connection = connections.get(databaseName)
  if (!connection) throw new Error(`The database ${databaseName} is not open`)
  // Forgotten before it closes, so a failed close leaves no entry behind.
  if (operation === 'close') connections.delete(databaseName)
  return Reflect.apply(connection[operation], connection, args)
}

self.onmessage = async ({ data: request }: MessageEvent<WorkerRequest>) => {
  const { id } = request
  try {
    self.postMessage({ id, ok: true, value: await perform(request) } satisfies WorkerAnswer)
  } catch (error) {
    // Only the text of an error crosses over; the page makes a new `Error` of it.
    self.postMessage({ id, ok: false, message: errorMessage(error) } satisfies WorkerAnswer)
  }
}
