/*
 * Keeps strings by key in one SQLite table. The table is made before the driver is returned, so
 * its methods can rely on it, and each of them runs a single statement.
 */
import type { SQLiteConnectionFactory } from '@/platform/sqlite/connection-factory'
import { LazyMobileSQLiteDatabase } from '@/platform/sqlite/lazy-database'
import type { AsyncStorageDriver } from './types'

/** String storage in a database of its own, so that it is as durable as the conversations on every platform. */
export async function openSQLiteStrings(connections: SQLiteConnectionFactory): Promise<AsyncStorageDriver> {
  const database = new LazyMobileSQLiteDatabase(connections, { databaseName: 'nimbrel-strings.db' })
  await database.executeScript('CREATE TABLE IF NOT EXISTS items (key TEXT PRIMARY KEY NOT NULL, text TEXT NOT NULL)')
  return {
    async getItem(key) {
      const row = await database.getFirstRow<{ text: string }>('SELECT text FROM items WHERE key = ?', [key])
      // A missing row gives null, while an empty text stays an empty string.
      return row?.text ?? null
    },
    // `key` is the primary key, so a second text for it takes the place of the first.
    setItem: (key, text) => database.runStatement('INSERT OR REPLACE INTO items VALUES (?, ?)', [key, text]),
    removeItem: (key) => database.runStatement('DELETE FROM items WHERE key = ?', [key]),
    async getAllKeys() {
      // Without `ORDER BY` the order of the keys is not fixed.
      const rows = await database.getAllRows<{ key: string }>('SELECT key FROM items')
      return rows.map((row) => row.key)
    },
  }
}
