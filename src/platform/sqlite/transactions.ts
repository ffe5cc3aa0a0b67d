/*
 * Builds statements, batches and transactions on the plain calls of a connection.
 * `SQLiteStatements` leaves it to `use` when a call runs: outside a transaction that is a turn on
 * the file, inside one a turn in the transaction's own queue, because the file's turn is already
 * taken. Batches and transactions both commit through `commitAfter`, and must run within the
 * factory's `use`, which rolls back what fails.
 */
import { KeyedQueue } from '@/core/async'
import type {
  SQLiteBatchCheck,
  SQLiteBatchResult,
  SQLiteConnection,
  SQLiteRow,
  SQLiteStatement,
  SQLiteTransaction,
  SQLiteValue,
} from './types'

type Use = <T>(call: (connection: SQLiteConnection) => Promise<T>) => Promise<T>

/** The four plain calls, each taking its turn on a connection through `use`. */
export class SQLiteStatements implements SQLiteTransaction {
  protected readonly use: Use

  constructor(use: Use) {
    this.use = use
  }

  executeScript(sql: string): Promise<void> {
    return this.use((connection) => connection.executeScript(sql))
  }

  runStatement(sql: string, params: readonly SQLiteValue[] = []): Promise<void> {
    return this.use((connection) => connection.runStatement(sql, params))
  }

  getFirstRow<Row = SQLiteRow>(sql: string, params: readonly SQLiteValue[] = []): Promise<Row | null> {
    return this.use((connection) => connection.getFirstRow(sql, params)) as Promise<Row | null>
  }

  getAllRows<Row = SQLiteRow>(sql: string, params: readonly SQLiteValue[] = []): Promise<Row[]> {
    return this.use((connection) => connection.getAllRows(sql, params)) as Promise<Row[]>
  }
}

/** Leaves the transaction open when `work` fails: the connection factory rolls back after every failed call. */
async function commitAfter<T>(connection: SQLiteConnection, work: () => Promise<T>): Promise<T> {
  // IMMEDIATE takes the write lock at once, so a database busy elsewhere fails here and not
  // halfway through the work.
  await connection.executeScript('BEGIN IMMEDIATE')
  const result = await work()
  await connection.executeScript('COMMIT')
  return result
}

export function runBatch(
  connection: SQLiteConnection,
  statements: Iterable<SQLiteStatement>,
  check?: SQLiteBatchCheck,
): Promise<SQLiteBatchResult> {
  return commitAfter<SQLiteBatchResult>(connection, async () => {
    if (check) {
      const row = await connection.getFirstRow(check.sql, check.params ?? [])
      // A missing row and a NULL both count as null.
      const found = Object.values(row ?? {})[0] ?? null
      if (found !== check.expected) return { applied: false, found }
    }
    for (const { sql, params = [] } of statements) await connection.runStatement(sql, params)
    return { applied: true }
  })
}

export function runTransaction<T>(
  connection: SQLiteConnection,
  work: (transaction: SQLiteTransaction) => Promise<T>,
): Promise<T> {
  const queue = new KeyedQueue<SQLiteConnection>()
  // An object around the error, so that even a thrown undefined marks the end.
  let ended: { error: unknown } | undefined

  const use: Use = (call) =>
    queue.run(connection, async () => {
      if (ended) throw ended.error
      try {
        return await call(connection)
      } catch (error) {
        // SQLite rolls back by itself on some errors (a full disk). Should `work` go on, each further statement
        // would be committed alone.
        if (!(await connection.isInTransaction())) ended = { error }
        throw error
      }
    })

  return commitAfter(connection, async () => {
    try {
      const result = await work(new SQLiteStatements(use))
      // An empty call queues behind statements that `work` didn't await, so they finish before
      // COMMIT. It also throws if SQLite has ended the transaction and `work` kept the error to
      // itself.
      await use(async () => {})
      return result
    } finally {
      await queue.run(connection, () => {
        // An earlier error is kept, as it tells more about why the transaction ended.
        ended ??= { error: new Error('The transaction has ended') }
      })
    }
  })
}
