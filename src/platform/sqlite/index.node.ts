import { rm } from 'node:fs/promises'
import { join } from 'node:path'
import { DatabaseSync, type SQLOutputValue } from 'node:sqlite'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { withIntegers } from './bindings'
import { SQLiteConnectionFactory } from './connection-factory'
import { StatementCache } from './statement-cache'
import type { SQLiteConnection, SQLiteDriver, SQLiteRow } from './types'

/** Node's rows have no prototype. Integers are read as `bigint` because Node otherwise fails on those above 2^53. */
function plainRow(row: Record<string, SQLOutputValue>): SQLiteRow {
  const plain = { ...row }
  for (const column in plain) if (typeof plain[column] === 'bigint') plain[column] = Number(plain[column])
  return plain as SQLiteRow
}

function connect(path: string): SQLiteConnection {
  const database = new DatabaseSync(path, { readBigInts: true, enableForeignKeyConstraints: false, timeout: 5000 })
  const writes = new StatementCache((sql) => database.prepare(sql))
  return {
    executeScript: async (sql) => database.exec(sql),
    runStatement: async (sql, params) => void writes.get(sql).run(...withIntegers(params)),
    async getFirstRow(sql, params) {
      const row = database.prepare(sql).get(...withIntegers(params))
      return row ? plainRow(row) : null
    },
    async getAllRows(sql, params) {
      const rows = database.prepare(sql).all(...withIntegers(params))
      return rows.map(plainRow)
    },
    isInTransaction: async () => database.isTransaction,
    close: async () => database.close(),
  }
}

/** Databases in files of `directory()`. */
export function createFileConnections(directory: () => string): SQLiteConnectionFactory {
  return new SQLiteConnectionFactory({
    // Enough to outlive a killed process, and tests don't wait for the disk.
    pragmas: 'PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL',
    open: async (databaseName) => connect(join(directory(), databaseName)),
    async remove(databaseName) {
      for (const suffix of ['-wal', '-shm', '']) await rm(join(directory(), databaseName + suffix), { force: true })
    },
  } satisfies SQLiteDriver)
}

/** Databases for tests: each is gone once it is closed. */
export function createMemoryConnections(): SQLiteConnectionFactory {
  return new SQLiteConnectionFactory({ pragmas: '', open: async () => connect(':memory:'), remove: async () => {} })
}

export const sqliteConnections = createFileConnections(dataDirectory)
