/*
 * Interrupts a real browser in the middle of its work and checks what its storage still holds
 * afterwards. The first two tests hand `killRounds` a fresh `Life` per round: the ledger as it
 * stands, a way to start writing and a way to stop the tab. The others bring about a full disk, a
 * file that is busy at the start, and a reload between sealing and opening a secret. Each test
 * starts its own `BrowserApp`, so no data passes from one to the next.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { rounds } from '@/core/testing'
import { BrowserApp, killTab, probesIn } from './browser-app'
import { expectAllConfirmed, killRounds, type Life } from './kill-rounds'

const ledgerIn = (tab: Page) => tab.evaluate(() => nimbrelProbes.readLedger())

/** Confirmations leave by the console: that needs no answer, so the last one gets out of a dying page. */
function writeUntilStopped(tab: Page, first: number, confirm: (entry: number) => void): Promise<unknown> {
  // The reload test uses one tab for all its rounds; without this, the listeners of earlier rounds
  // would go on confirming. It also silences the tab's other console listeners.
  tab.removeAllListeners('console')
  tab.on('console', (message) => message.type() === 'debug' && confirm(Number(message.text())))
  // The failure becomes the result. A killed tab then causes no unhandled rejection, and the disk
  // test can look at the error.
  return tab.evaluate((entry) => nimbrelProbes.writeLedger(entry, console.debug), first).catch((error) => error)
}

async function lifeOf(tab: Page, kill: () => Promise<unknown>): Promise<Life> {
  // The ledger is read before this round writes anything, so it shows what the rounds before have
  // left.
  return {
    ledger: await ledgerIn(tab),
    // Not awaited: the caller has to be able to kill the tab while the writing goes on.
    write: async (first, confirm) => void writeUntilStopped(tab, first, confirm),
    kill: async () => void (await kill()),
  }
}

test('a reload in the middle of writing loses nothing that was confirmed', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  await killRounds('reloaded tab', rounds(4, 100), async () => lifeOf(await probesIn(tab), () => tab.reload()))
})

test('a killed tab loses nothing that was confirmed', async () => {
  await using app = await BrowserApp.start()
  await killRounds('killed tab', rounds(4, 100), async () => {
    // Killing closes the tab, so each round opens another one in the same profile.
    const tab = await app.openWithProbes()
    return lifeOf(tab, () => killTab(tab))
  })
})

test('a full disk fails the write, keeps what was confirmed, and is over once there is room', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  const session = await app.context.newCDPSession(tab)
  const setQuota = (quotaSize?: number) =>
    session.send('Storage.overrideQuotaForOrigin', { origin: app.origin, quotaSize })
  // Reading comes before measuring, so that whatever opening the ledger takes up is already part
  // of `usage`.
  await ledgerIn(tab)
  const { usage } = await session.send('Storage.getUsageAndQuota', { origin: app.origin })
  await setQuota(usage + 3_000_000)
  const confirmed: number[] = []
  // The writing has no end of its own here: it goes on until the 3,000,000 spare bytes are used up
  // and a write fails.
  expect(await writeUntilStopped(tab, 1, (entry) => confirmed.push(entry))).toBeInstanceOf(Error)
  expect(confirmed.length).toBeGreaterThan(0)

  // 4,000,000 random bytes are more than the whole allowance above, so this can't fit even in part
  // of it.
  const writeLargeRow = () =>
    tab.evaluate(() =>
      nimbrelProbes.database('ledger.db').runBatch([{ sql: 'CREATE TABLE large AS SELECT randomblob(4e6)' }]),
    )
  await expect(writeLargeRow()).rejects.toThrow(/IOERR|FULL/)
  await expect(
    tab.evaluate(() => nimbrelProbes.files.write('documents/ledger.txt', new Uint8Array(4e6))),
  ).rejects.toThrow(/quota/i)
  expectAllConfirmed(await ledgerIn(tab), confirmed)

  // Where not one more byte fits, SQLite can't even start.
  await setQuota(1)
  await tab.reload()
  await expect(ledgerIn(await probesIn(tab))).rejects.toThrow(/quota/)

  // Without a size, the override is lifted.
  await setQuota()
  // The table has no `IF NOT EXISTS`, so success also shows that the failed try left no table
  // behind.
  expect(await writeLargeRow()).toEqual({ applied: true })
  expectAllConfirmed(await ledgerIn(tab), confirmed)
})

test('a start that fails deletes no database', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  await tab.evaluate(() => nimbrelProbes.strings.setItem('draft', 'kept'))

  // In the next worker the first try to take a file fails, as it does while the old worker still holds it.
  await app.context.route('**/sqlite*.js', async (route) => {
    // The patch stands in front of the worker's own code, to be in place before that takes a file.
    // Files whose names start with a dot pass through and don't use up the one failure.
    const failOnce = `{
      const take = FileSystemFileHandle.prototype.createSyncAccessHandle
      FileSystemFileHandle.prototype.createSyncAccessHandle = async function () {
        if (this.name.startsWith('.') || self.failedOnce) return take.call(this)
        self.failedOnce = true
        throw new DOMException('busy', 'NoModificationAllowedError')
      }
    }`
    await route.fulfill({ contentType: 'text/javascript', body: failOnce + (await (await route.fetch()).text()) })
  })
  await probesIn(await tab.reload().then(() => tab))
  expect(await tab.evaluate(() => nimbrelProbes.strings.getItem('draft'))).toBe('kept')
  // Without this check the test would also pass if the failure had never happened.
  expect(await tab.workers().at(-1)?.evaluate('self.failedOnce')).toBe(true)
})

test('the browser is asked to keep the data once there is some, and once only', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  const asked = await tab.evaluate(async () => {
    let count = 0
    // Counts the calls and answers `true`, as if the browser had agreed.
    navigator.storage.persist = async () => ++count > 0
    await nimbrelProbes.strings.getItem('draft')
    // Reading alone must not ask; the two writes below, to different stores, must ask once between
    // them.
    const before = count
    await nimbrelProbes.strings.setItem('draft', 'text')
    await nimbrelProbes.files.write('documents/f', new Uint8Array(1))
    return { before, after: count }
  })
  expect(asked).toEqual({ before: 0, after: 1 })
})

test('the sealing key outlives a reload, and no script can read it out', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  const sealed = await tab.evaluate(() => nimbrelProbes.secrets.seal('sk-secret'))
  await tab.reload()
  await probesIn(tab)
  // The reload threw away the page's memory, so opening the text needs a key that was stored.
  expect(await tab.evaluate((text) => nimbrelProbes.secrets.open(text), sealed)).toBe('sk-secret')

  const readOut = tab.evaluate(async () => {
    // Settles on success alone; a failed request would leave the test waiting until it times out.
    const done = <T>(request: IDBRequest<T>) =>
      new Promise<T>((resolve) => request.addEventListener('success', () => resolve(request.result)))
    const database = await done(indexedDB.open('nimbrel-secrets'))
    return crypto.subtle.exportKey('raw', await done(database.transaction('keys').objectStore('keys').get('sealing')))
  })
  await expect(readOut).rejects.toThrow(/not extractable/)
})
