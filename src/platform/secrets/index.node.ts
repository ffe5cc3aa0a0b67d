/*
 * Keeps the sealing key as text in a file and builds the secrets on it.
 */
import { randomBytes } from 'node:crypto'
import { link, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { uniqueName } from '@/platform/environment/unique-name'
import { createSecrets } from './secrets'
import { textKeystore } from './text-keystore'
import type { SecretsPort } from './types'

function nullIfMissing(error: NodeJS.ErrnoException): null {
  // Only a missing file means that there is no key. Any other error is passed on, or an unreadable
  // key would be taken for a lost one.
  if (error.code === 'ENOENT') return null
  throw error
}

/** The key appears whole or not at all, and never takes the place of another. */
async function writeKey(path: string, key: string): Promise<void> {
  const draft = `${path}.${uniqueName()}`
  try {
    await writeFile(draft, key, { mode: 0o600, flag: 'wx', flush: true })
    // Unlike a rename, `link` fails if the path exists, so a second writer gets an error and the
    // first key stays.
    await link(draft, path)
  } finally {
    // After the link this removes only the draft's name; the key stays under its path.
    await rm(draft, { force: true })
  }
}

export function createFileSecrets(keyPath: () => string): SecretsPort {
  return createSecrets(
    textKeystore({
      read: () => readFile(keyPath(), 'utf8').catch(nullIfMissing),
      write: (key) => writeKey(keyPath(), key),
      randomBytes,
    }),
  )
}

export const secrets = createFileSecrets(() => join(dataDirectory(), 'sealing.key'))
