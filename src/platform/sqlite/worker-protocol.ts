import type { SQLiteConnection } from './types'

export type WorkerConnection = Required<SQLiteConnection>

export interface WorkerOperations extends WorkerConnection {
  open(): Promise<void>
  remove(): Promise<void>
}

export interface WorkerRequest {
  id: number
  databaseName: string
  operation: keyof WorkerOperations
  args: unknown[]
}

/** An error loses its class on the way out of a worker, so it travels as its words. */
export type WorkerAnswer = { id: number } & ({ ok: true; value: unknown } | { ok: false; message: string })
