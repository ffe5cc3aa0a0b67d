import { mkdirSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/** Where the Node forms keep their data; only its owner may enter it. */
export function dataDirectory(): string {
  const directory = process.env.NIMBREL_DATA_DIR || join(homedir(), '.nimbrel')
  mkdirSync(directory, { recursive: true, mode: 0o700 })
  return directory
}
