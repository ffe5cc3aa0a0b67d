export type SQLiteValue = string | number | null
export type SQLiteRow = Record<string, SQLiteValue>

export interface SQLiteStatement {
  sql: string
  params?: readonly SQLiteValue[]
}

/** A query whose value is the first column of its first row, or null without a row. */
export interface SQLiteBatchCheck extends SQLiteStatement {
  expected: SQLiteValue
}

export type SQLiteBatchResult = { applied: true } | { applied: false; found: SQLiteValue }

export interface SQLiteTransaction {
  /** One or more statements without parameters. */
  executeScript(sql: string): Promise<void>
  runStatement(sql: string, params?: readonly SQLiteValue[]): Promise<void>
  getFirstRow<Row = SQLiteRow>(sql: string, params?: readonly SQLiteValue[]): Promise<Row | null>
  getAllRows<Row = SQLiteRow>(sql: string, params?: readonly SQLiteValue[]): Promise<Row[]>
}

/** One database file. Its calls run one after another, in the order they were made, and fail with SQLite's error. */
export interface MobileSQLiteDatabasePort extends SQLiteTransaction {
  /** Inside `work`, use only `transaction`: a call of the database itself waits for `work`, and so forever. */
  withExclusiveTransaction<T>(work: (transaction: SQLiteTransaction) => Promise<T>): Promise<T>
  /** One transaction, in the browser in one message. When `check` finds another value, nothing runs. */
  runBatch(statements: Iterable<SQLiteStatement>, check?: SQLiteBatchCheck): Promise<SQLiteBatchResult>
  /** Closes the file after the calls made so far. A later call opens it again. */
  close(): Promise<void>
}

/** What a platform provides for one open file. It is never called twice at a time. */
export interface SQLiteConnection {
  executeScript(sql: string): Promise<void>
  runStatement(sql: string, params: readonly SQLiteValue[]): Promise<void>
  getFirstRow(sql: string, params: readonly SQLiteValue[]): Promise<SQLiteRow | null>
  getAllRows(sql: string, params: readonly SQLiteValue[]): Promise<SQLiteRow[]>
  isInTransaction(): Promise<boolean>
  /** Only where a whole batch is cheaper than its single calls. */
  runBatch?(statements: Iterable<SQLiteStatement>, check?: SQLiteBatchCheck): Promise<SQLiteBatchResult>
  close(): Promise<void>
}

export interface SQLiteDriver {
  /** Run on each new connection. */
  pragmas: string
  open(databaseName: string): Promise<SQLiteConnection>
  /** Deletes a closed database with its log; a missing one is fine. */
  remove(databaseName: string): Promise<void>
}
