import { File } from 'expo-file-system'
import { defaultDatabaseDirectory, openDatabaseAsync, type SQLiteBindValue, type SQLiteDatabase } from 'expo-sqlite'
import { Platform } from 'react-native'
import { keepingNul, withIntegers } from './bindings'
import { SQLiteConnectionFactory } from './connection-factory'
import type { SQLiteConnection, SQLiteDriver, SQLiteRow, SQLiteValue } from './types'

// The library's iOS binding knows only reals and `bigint` (which its types leave out), and texts up to a NUL.
const onIOS = Platform.OS === 'ios'
const bound = (params: readonly SQLiteValue[]) => (onIOS ? withIntegers(params) : params) as SQLiteBindValue[]

// Transactions are plain statements on the one connection: the library's own would open another each time.
function connect(database: SQLiteDatabase): SQLiteConnection {
  return {
    executeScript: (sql) => database.execAsync(sql),
    runStatement: async (sql, params) => void (await database.runAsync(sql, bound(params))),
    getFirstRow: (sql, params) => database.getFirstAsync<SQLiteRow>(sql, bound(params)),
    getAllRows: (sql, params) => database.getAllAsync<SQLiteRow>(sql, bound(params)),
    isInTransaction: () => database.isInTransactionAsync(),
    close: () => database.closeAsync(),
  }
}

const driver = {
  pragmas: 'PRAGMA journal_mode = WAL; PRAGMA synchronous = FULL',
  async open(databaseName) {
    const connection = connect(await openDatabaseAsync(databaseName, { useNewConnection: true }))
    return onIOS ? keepingNul(connection) : connection
  },
  async remove(databaseName) {
    for (const suffix of ['-wal', '-shm', '']) {
      const file = new File(`file://${defaultDatabaseDirectory}`, databaseName + suffix)
      if (file.exists) file.delete()
    }
  },
} satisfies SQLiteDriver

export const sqliteConnections = new SQLiteConnectionFactory(driver)
