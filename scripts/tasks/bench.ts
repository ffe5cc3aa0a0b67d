/*
 * Runs the benches whose path contains the first argument, one after another in sorted order, once
 * the browser app is built. They work in a temporary data folder that is removed on exit.
 */
import { globSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { pathToFileURL } from 'node:url'
import { type Bench, compare, formatResult } from '../../bench/harness'
import { buildBrowserApp } from '../builds'
import { runTask, TaskError } from '../run'

const dataDirectory = mkdtempSync(join(tmpdir(), 'nimbrel-bench-'))
process.env.NIMBREL_DATA_DIR = dataDirectory
process.on('exit', () => rmSync(dataDirectory, { recursive: true, force: true }))

await runTask(async () => {
  const [filter = ''] = process.argv.slice(2)
  const paths = globSync('bench/**/*.bench.ts').filter((path) => path.includes(filter))
  if (paths.length === 0) throw new TaskError(`No bench has "${filter}" in its name.`)
  await buildBrowserApp()
  for (const path of paths.sort()) {
    console.log(`\n${path}`)
    // A bare `bench/…` path would be looked up as a package; the file URL resolves it against the
    // working directory.
    const bench: Bench = (await import(pathToFileURL(path).href)).default
    for await (const comparison of bench()) console.log(formatResult(await compare(comparison)))
  }
})
