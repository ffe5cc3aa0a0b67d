// One form for all platforms: what differs between them lies in the SQLite port.
import { sqliteConnections } from '@/platform/sqlite'
import { openSQLiteStrings } from './sqlite-strings'
import type { AsyncStorageDriver } from './types'

/** Loads the storage on first use, once: after a failed load, only a new driver tries again. */
export class LazyAsyncStorageDriver implements AsyncStorageDriver {
  #load: () => Promise<AsyncStorageDriver>
  #loading?: Promise<AsyncStorageDriver>

  constructor(load = () => openSQLiteStrings(sqliteConnections)) {
    this.#load = load
  }

  async getItem(key: string): Promise<string | null> {
    return (await this.#storage()).getItem(key)
  }

  async setItem(key: string, text: string): Promise<void> {
    return (await this.#storage()).setItem(key, text)
  }

  async removeItem(key: string): Promise<void> {
    return (await this.#storage()).removeItem(key)
  }

  async getAllKeys(): Promise<string[]> {
    return (await this.#storage()).getAllKeys()
  }

  #storage(): Promise<AsyncStorageDriver> {
    this.#loading ??= this.#load()
    return this.#loading
  }
}
