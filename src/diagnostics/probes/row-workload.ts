/*
 * Times how long small rows take to be written and read back through the app's SQLite layer, in
 * one of two ways. The statements and the table are made before the clock starts. The database is
 * removed afterwards, because the next call creates the same table under the same name.
 */
import { sqliteConnections } from '@/platform/sqlite'
import { LazyMobileSQLiteDatabase } from '@/platform/sqlite/lazy-database'

const databaseName = 'bench-rows.db'

export interface RowWorkload {
  rows: number
  /** One batch, or one call a row inside one transaction. */
  way: 'batch' | 'calls'
}

export const ROWS_TABLE = 'CREATE TABLE notes (id TEXT PRIMARY KEY, position INTEGER, text TEXT)'
export const INSERT_ROW = 'INSERT INTO notes VALUES (?, ?, ?)'
export const SELECT_ROWS = 'SELECT * FROM notes'

/**
 * For a count of 2 the ids are `note-0` and `note-1`: the index keeps the primary keys apart.
 */
export function smallRows(count: number): [string, number, string][] {
  return Array.from({ length: count }, (_, index) => [`note-${index}`, index, `A small row, number ${index}`])
}

/** The milliseconds that it takes to write small rows into a new database and to read them back. */
export async function timeRows({ rows, way }: RowWorkload): Promise<number> {
  const database = new LazyMobileSQLiteDatabase(sqliteConnections, { databaseName })
  const statements = smallRows(rows).map((params) => ({ sql: INSERT_ROW, params }))
  await database.executeScript(ROWS_TABLE)
  try {
    const start = performance.now()
    if (way === 'batch') await database.runBatch(statements)
    else {
      await database.withExclusiveTransaction(async (transaction) => {
        for (const { sql, params } of statements) await transaction.runStatement(sql, params)
      })
    }
    const found = await database.getAllRows(SELECT_ROWS)
    // A run that lost rows would look fast, so a wrong count gives an error instead of a time.
    if (found.length !== rows) throw new Error(`Wrote ${rows} rows and read ${found.length}`)
    // Worked out before `finally` runs, so the removal is not timed.
    return performance.now() - start
  } finally {
    await sqliteConnections.remove(databaseName)
  }
}
