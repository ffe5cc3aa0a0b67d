/*
 * Compares the time of SQLite row workloads, first in this Node process and then in a browser tab.
 * The generators are lazy: the browser starts once the Node comparisons have been consumed, and
 * `await using` closes it when the consumer finishes or stops early.
 */
import { join } from 'node:path'
import { DatabaseSync } from 'node:sqlite'
import {
  INSERT_ROW,
  ROWS_TABLE,
  type RowWorkload,
  SELECT_ROWS,
  smallRows,
  timeRows,
} from '@/diagnostics/probes/row-workload'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { uniqueName } from '@/platform/environment/unique-name'
import { BrowserApp } from '../e2e/browser-app'
import type { Comparison } from './harness'

const ROWS = 10_000

/** The same work without the port. */
async function timePlainRows(): Promise<number> {
  using database = new DatabaseSync(join(dataDirectory(), uniqueName()))
  const rows = smallRows(ROWS)
  database.exec(`PRAGMA journal_mode = WAL; PRAGMA synchronous = NORMAL; ${ROWS_TABLE}`)
  // Making the rows and the table stays outside the clock, which covers the transaction and
  // reading all rows back.
  const start = performance.now()
  database.exec('BEGIN IMMEDIATE')
  const insert = database.prepare(INSERT_ROW)
  for (const row of rows) insert.run(...row)
  database.exec('COMMIT')
  database.prepare(SELECT_ROWS).all()
  return performance.now() - start
}

function* comparisons(driver: string, time: (workload: RowWorkload) => Promise<number>): Iterable<Comparison> {
  const measured = () => time({ rows: ROWS, way: 'batch' })
  // Ten times the rows: work that grows in step with them gives a ratio near 10.
  yield { name: `${driver}: 10,000 rows / 1,000`, measured, against: () => time({ rows: ROWS / 10, way: 'batch' }) }
  yield { name: `${driver}: one batch / one call a row`, measured, against: () => time({ rows: ROWS, way: 'calls' }) }
  yield { name: `${driver}: the port / plain node:sqlite`, measured, against: timePlainRows }
}

export default async function* sqliteBench(): AsyncIterable<Comparison> {
  yield* comparisons('Node', timeRows)
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  // The inner function runs in the page and can't see this scope, so the workload travels as an
  // argument.
  yield* comparisons('browser', (workload) => tab.evaluate((asked) => nimbrelProbes.timeRows(asked), workload))
}
