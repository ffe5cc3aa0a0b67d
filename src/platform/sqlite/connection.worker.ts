/*
 * Wraps one open database of SQLite's WebAssembly build in the asynchronous calls the worker
 * performs. Writes reuse cached prepared statements, while reads prepare their own and finalize
 * it. A batch runs here on the same connection, with no message for its single statements.
 */
import type { Database, PreparedStatement, Sqlite3Static } from '@sqlite.org/sqlite-wasm'
import { StatementCache } from './statement-cache'
import { runBatch } from './transactions'
import type { SQLiteRow, SQLiteValue } from './types'
import type { WorkerConnection } from './worker-protocol'

// The library's own decoder drops a byte order mark at the start of a text.
const decoder = new TextDecoder('utf-8', { ignoreBOM: true })

/**
 * `bind` throws on a statement without parameters, so an empty list skips it.
 */
function bound(statement: PreparedStatement, params: readonly SQLiteValue[]): PreparedStatement {
  return params.length > 0 ? statement.bind([...params]) : statement
}

export function connect({ capi }: Sqlite3Static, database: Database): WorkerConnection {
  const writes = new StatementCache(
    (sql) => database.prepare(sql),
    (statement) => statement.finalize(),
  )

  function readValue(statement: PreparedStatement, column: number): SQLiteValue {
    const type = capi.sqlite3_column_type(statement, column)
    if (type === capi.SQLITE_NULL) return null
    if (type === capi.SQLITE_TEXT) return decoder.decode(statement.getBlob(column) ?? undefined)
    // Integers come back as doubles too, so above 2^53 they may be rounded instead of failing.
    return capi.sqlite3_column_double(statement, column)
  }

  function readRows(sql: string, params: readonly SQLiteValue[], limit: number): SQLiteRow[] {
    const statement = database.prepare(sql)
    try {
      bound(statement, params)
      const columns = statement.columnCount > 0 ? statement.getColumnNames() : []
      const rows: SQLiteRow[] = []
      // The limit is tested before `step`, so with a limit of 1 the statement is stepped once and
      // no second row is computed.
      while (rows.length < limit && statement.step()) {
        rows.push(Object.fromEntries(columns.map((name, column) => [name, readValue(statement, column)])))
      }
      // A statement that writes and returns rows commits only now, and `finalize` wouldn't report a failure.
      statement.reset()
      return rows
    } finally {
      statement.finalize()
    }
  }

  const connection: WorkerConnection = {
    executeScript: async (sql) => void database.exec(sql),
    async runStatement(sql, params) {
      const statement = writes.get(sql)
      try {
        bound(statement, params).step()
      } finally {
        // Passing true clears the bindings as well: the statement stays cached, and the next run
        // must not see this run's values.
        statement.reset(true)
      }
    },
    getFirstRow: async (sql, params) => readRows(sql, params, 1)[0] ?? null,
    getAllRows: async (sql, params) => readRows(sql, params, Number.POSITIVE_INFINITY),
    // Autocommit is off from BEGIN until COMMIT or any rollback, including one SQLite does by
    // itself.
    isInTransaction: async () => capi.sqlite3_get_autocommit(database) === 0,
    runBatch: (statements, check) => runBatch(connection, statements, check),
    close: async () => database.close(),
  }
  return connection
}
