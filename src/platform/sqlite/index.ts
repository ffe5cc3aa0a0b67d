import { File } from 'expo-file-system'
import { defaultDatabaseDirectory, openDatabaseAsync } from 'expo-sqlite'
import { SQLiteConnectionFactory } from './connection-factory'
import type { SQLiteDriver, SQLiteRow } from './types'

// Transactions are plain statements on the one connection: the library's own would open another each time.
const driver = {
  pragmas: 'PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL',
  async open(databaseName) {
    const database = await openDatabaseAsync(databaseName, { useNewConnection: true })
    return {
      executeScript: (sql) => database.execAsync(sql),
      runStatement: async (sql, params) => void (await database.runAsync(sql, [...params])),
      getFirstRow: (sql, params) => database.getFirstAsync<SQLiteRow>(sql, [...params]),
      getAllRows: (sql, params) => database.getAllAsync<SQLiteRow>(sql, [...params]),
      isInTransaction: () => database.isInTransactionAsync(),
      close: () => database.closeAsync(),
    }
  },
  async remove(databaseName) {
    for (const suffix of ['-wal', '-shm', '']) {
      const file = new File(`file://${defaultDatabaseDirectory}`, databaseName + suffix)
      if (file.exists) file.delete()
    }
  },
} satisfies SQLiteDriver

export const sqliteConnections = new SQLiteConnectionFactory(driver)
