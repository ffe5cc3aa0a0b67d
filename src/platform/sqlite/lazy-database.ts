/*
 * Offers the calls of one named database and hands them to the factory. A single call, a whole
 * transaction or a whole batch takes one turn on the file, so no other user of that file gets in
 * between.
 */
import type { SQLiteConnectionFactory } from './connection-factory'
import { runBatch, runTransaction, SQLiteStatements } from './transactions'
import type {
  MobileSQLiteDatabasePort,
  SQLiteBatchCheck,
  SQLiteBatchResult,
  SQLiteStatement,
  SQLiteTransaction,
} from './types'

/** Touches no file until a call needs it. */
export class LazyMobileSQLiteDatabase extends SQLiteStatements implements MobileSQLiteDatabasePort {
  readonly close: () => Promise<void>

  constructor(factory: SQLiteConnectionFactory, { databaseName }: { databaseName: string }) {
    super((call) => factory.use(databaseName, call))
    this.close = () => factory.close(databaseName)
  }

  withExclusiveTransaction<T>(work: (transaction: SQLiteTransaction) => Promise<T>): Promise<T> {
    return this.use((connection) => runTransaction(connection, work))
  }

  runBatch(statements: Iterable<SQLiteStatement>, check?: SQLiteBatchCheck): Promise<SQLiteBatchResult> {
    // Without a `runBatch` of its own, the connection gives undefined here and the statements run
    // one by one.
    return this.use((connection) => connection.runBatch?.(statements, check) ?? runBatch(connection, statements, check))
  }
}
