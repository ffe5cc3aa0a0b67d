/*
 * Tests that a lost key and a keystore that fails for a moment are told apart. Each `start()`
 * builds new secrets over the same key, as after a restart, because an instance remembers its
 * cipher. Nothing but the stored key carries over.
 */
import { existsSync, rmSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test, vi } from 'vitest'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { createFileSecrets } from './index.node'
import { createSecrets } from './secrets'
import { textKeystore } from './text-keystore'

test('the key outlives a restart in a file that only its owner reads; without it nothing opens', async () => {
  const path = join(dataDirectory(), 'test.key')
  const start = () => createFileSecrets(() => path)
  const sealed = await start().seal('sk-1')
  expect(statSync(path).mode & 0o777).toBe(0o600)
  expect(await start().open(sealed)).toBe('sk-1')

  rmSync(path)
  const keyless = start()
  await expect(keyless.open(sealed)).rejects.toMatchObject({ code: 'no-key' })
  // Opening must not make a key; only the `seal` below does.
  expect(existsSync(path)).toBe(false)
  expect(await keyless.open(await keyless.seal('sk-2'))).toBe('sk-2')
  // There is a key again, but a different one, so the code is now 'unreadable' and no longer
  // 'no-key'.
  await expect(keyless.open(sealed)).rejects.toMatchObject({ code: 'unreadable' })
})

test('a keystore that is locked for a moment is not taken for a lost key', async () => {
  const read = vi.fn(async () => '07'.repeat(32))
  const write = vi.fn()
  const start = () => createSecrets(textKeystore({ read, write, randomBytes: (count) => new Uint8Array(count) }))
  const sealed = await start().seal('sk-1')

  const secrets = start()
  // One failure for each of the next two calls; the third read gets the key again.
  read.mockRejectedValueOnce(new Error('locked')).mockRejectedValueOnce(new Error('locked'))
  await expect(secrets.open(sealed)).rejects.toThrow('locked')
  await expect(secrets.seal('sk-2')).rejects.toThrow('locked')
  expect(await secrets.open(sealed)).toBe('sk-1')
  // A write here would mean that a failed read had led to a new key.
  expect(write).not.toHaveBeenCalled()
})
