import { KeyedQueue } from '@/core/async'
import type { SQLiteConnection, SQLiteDriver } from './types'

const DATABASE_NAME = /^\w[\w.-]*$/

/** Holds one connection and one queue a file, however many database objects name it. */
export class SQLiteConnectionFactory {
  #driver: SQLiteDriver
  #queue = new KeyedQueue()
  #connections = new Map<string, SQLiteConnection>()

  constructor(driver: SQLiteDriver) {
    this.#driver = driver
  }

  /** Gives `call` its turn on the file, which is opened if need be. A failed open is tried again by the next call. */
  use<T>(databaseName: string, call: (connection: SQLiteConnection) => Promise<T>): Promise<T> {
    return this.#inTurn(databaseName, async () => {
      const connection = this.#connections.get(databaseName) ?? (await this.#open(databaseName))
      try {
        return await call(connection)
      } catch (error) {
        await this.#rollBack(databaseName, connection)
        throw error
      }
    })
  }

  close(databaseName: string): Promise<void> {
    return this.#inTurn(databaseName, () => this.#closeNow(databaseName))
  }

  async closeAll(): Promise<void> {
    await this.#queue.settled()
    await Promise.all([...this.#connections.keys()].map((databaseName) => this.close(databaseName)))
  }

  /** For scratch databases. */
  remove(databaseName: string): Promise<void> {
    return this.#inTurn(databaseName, async () => {
      await this.#closeNow(databaseName)
      await this.#driver.remove(databaseName)
    })
  }

  async #inTurn<T>(databaseName: string, job: () => Promise<T>): Promise<T> {
    if (!DATABASE_NAME.test(databaseName)) throw new Error(`Not a database name: ${databaseName}`)
    return this.#queue.run(databaseName, job)
  }

  async #open(databaseName: string): Promise<SQLiteConnection> {
    const connection = await this.#driver.open(databaseName)
    try {
      await connection.executeScript(this.#driver.pragmas)
    } catch (error) {
      await connection.close().catch(() => {})
      throw error
    }
    this.#connections.set(databaseName, connection)
    return connection
  }

  async #rollBack(databaseName: string, connection: SQLiteConnection): Promise<void> {
    try {
      if (await connection.isInTransaction()) await connection.executeScript('ROLLBACK')
    } catch {
      // Nobody may write into what is left of the transaction. Closing drops it; the caller hears the first error.
      await this.#closeNow(databaseName).catch(() => {})
    }
  }

  async #closeNow(databaseName: string): Promise<void> {
    const connection = this.#connections.get(databaseName)
    this.#connections.delete(databaseName)
    await connection?.close()
  }
}
