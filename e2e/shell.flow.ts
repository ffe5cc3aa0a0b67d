/*
 * Checks the app's frame around its screens: a clean start, the way back from an unknown address,
 * and recovery from a screen that fails.
 */
import { expect, test } from 'vitest'
import { BrowserApp } from './browser-app'

test('the app starts without a complaint, and leads back from an unknown address', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.open('/no/such.page')
  await tab.getByRole('heading', { name: 'Page not found' }).waitFor()
  await tab.getByRole('button', { name: 'Back to New Chat' }).click()
  await tab.getByRole('heading', { name: 'Nimbrel', exact: true }).waitFor()
  expect(tab.url()).toBe(`${app.origin}/`)
  // Opened without asking for probes, the app must not expose them.
  expect(await tab.evaluate(() => 'nimbrelProbes' in globalThis)).toBe(false)
  // Comes last, so that it covers the whole visit.
  expect(app.complaints).toEqual([])
})

test('a screen that fails shows what happened, and "Retry" brings the app back', async () => {
  await using app = await BrowserApp.start()
  const tab = await app.openWithProbes()
  await tab.evaluate(() => nimbrelProbes.breakScreen('The row has no parent'))
  await tab.getByText('The row has no parent').waitFor()
  // Mended before the click, or the retried screen would fail again.
  await tab.evaluate(() => nimbrelProbes.mendScreen())
  await tab.getByRole('button', { name: 'Retry' }).click()
  await tab.getByRole('heading', { name: 'Nimbrel', exact: true }).waitFor()
})
