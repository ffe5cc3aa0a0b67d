// Numbered entries, each written to every kind of storage, for tests that kill the writer and count what is left.
import { files } from '@/platform/files'
import { LazyAsyncStorageDriver } from '@/platform/key-value'
import { sqliteConnections } from '@/platform/sqlite'
import { LazyMobileSQLiteDatabase } from '@/platform/sqlite/lazy-database'
import { toBytes, toText } from '@/platform/suites/checks'

const ROWS_PER_ENTRY = 20
const FILE_LINES = 30_000
const FILE = 'documents/ledger.txt'

const database = new LazyMobileSQLiteDatabase(sqliteConnections, { databaseName: 'ledger.db' })
const strings = new LazyAsyncStorageDriver()
const createTable = () => database.executeScript('CREATE TABLE IF NOT EXISTS entries (entry INTEGER, filler TEXT)')

async function writeEntry(entry: number): Promise<void> {
  const row = { sql: 'INSERT INTO entries VALUES (?, hex(randomblob(1000)))', params: [entry] }
  await Promise.all([
    database.runBatch(Array.from({ length: ROWS_PER_ENTRY }, () => row)),
    files.write(FILE, toBytes(`${entry}\n`.repeat(FILE_LINES))),
    strings.setItem('ledger', `${entry}`),
  ])
}

/** Writes entries from `first` on until something stops it, and confirms each once it is stored. */
export async function writeLedger(first: number, confirm: (entry: number) => void): Promise<never> {
  await createTable()
  for (let entry = first; ; entry++) {
    await writeEntry(entry)
    confirm(entry)
  }
}

export interface Ledger {
  /** The entries in the database, and the last one in the file and in the strings. */
  entries: number[]
  last: { file: number; strings: number }
  damage: string[]
}

export async function readLedger(): Promise<Ledger> {
  await createTable()
  const integrity = await database.getFirstRow<{ integrity_check: string }>('PRAGMA integrity_check')
  const counts = await database.getAllRows<{ entry: number; count: number }>(
    'SELECT entry, count(*) AS count FROM entries GROUP BY entry',
  )
  const text = toText(await files.read(FILE))
  const file = Number.parseInt(text ?? '0', 10)
  return {
    entries: counts.map(({ entry }) => entry),
    last: { file, strings: Number(await strings.getItem('ledger')) },
    damage: [
      ...(integrity?.integrity_check === 'ok' ? [] : [`database: ${integrity?.integrity_check}`]),
      ...counts.filter(({ count }) => count !== ROWS_PER_ENTRY).map(({ entry }) => `half of entry ${entry}`),
      ...(text === null || text === `${file}\n`.repeat(FILE_LINES) ? [] : ['half a file']),
      ...(await files.list('temporary')).map(({ name }) => `stray file ${name}`),
    ],
  }
}
