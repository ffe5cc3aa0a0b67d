/*
 * Tests that a lazy database opens at the first call that needs it, recovers from a failed open,
 * and keeps its rows when a batch fails.
 */
import { mkdirSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { createFileConnections, createMemoryConnections } from './index.node'
import { LazyMobileSQLiteDatabase } from './lazy-database'

test('nothing is opened before the first call, and a failed open is tried again', async () => {
  const directory = join(dataDirectory(), 'later')
  const database = new LazyMobileSQLiteDatabase(
    createFileConnections(() => directory),
    { databaseName: 'a.db' },
  )
  // The directory doesn't exist yet, so SQLite can't create the file.
  await expect(database.executeScript('CREATE TABLE t (a)')).rejects.toThrow(/unable to open/)
  mkdirSync(directory)
  // Closing a database that isn't open must not open it, so the directory stays empty.
  await database.close()
  expect(readdirSync(directory)).toEqual([])
  await database.executeScript('CREATE TABLE t (a)')
  await database.close()
  expect(readdirSync(directory)).toEqual(['a.db'])
})

test('a full database refuses the batch and goes on with what it had', async () => {
  const database = new LazyMobileSQLiteDatabase(createMemoryConnections(), { databaseName: 'a.db' })
  const insert = (text: string) => ({ sql: 'INSERT INTO t VALUES (?)', params: [text] })
  // At SQLite's default page size of 4096 bytes, eight pages hold 32,768 bytes, too few for the
  // text of 100,000 characters below.
  await database.executeScript("CREATE TABLE t (a); INSERT INTO t VALUES ('kept'); PRAGMA max_page_count = 8")
  await expect(database.runBatch([insert('lost'), insert('x'.repeat(100_000))])).rejects.toThrow(/full/)
  await database.runBatch([insert('next')])
  // 'lost' would have fitted, but it goes with its failed batch; 'next' shows that the connection
  // still works.
  expect(await database.getAllRows('SELECT a FROM t')).toStrictEqual([{ a: 'kept' }, { a: 'next' }])
})
