/*
 * Checks that one tab at a time owns the app and its storage. Tabs of one browser context share
 * the stored draft, so reading it after a handover shows whether the earlier owner's last write
 * arrived before the new owner began.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { BrowserApp, probesIn } from './browser-app'

/**
 * `exact` matters: `Nimbrel` would otherwise also match the heading in `ELSEWHERE`.
 */
const heading = (tab: Page, name: string) => tab.getByRole('heading', { name, exact: true })
const useHere = (tab: Page) => tab.getByRole('button', { name: 'Use here' }).click()
const draftIn = (tab: Page) => tab.evaluate(() => nimbrelProbes.strings.getItem('draft'))
const ELSEWHERE = 'Nimbrel is open in another tab'

test('a second tab takes over once the first has saved, and the first can take the app back', async () => {
  await using app = await BrowserApp.start()
  const first = await app.openWithProbes()
  // Holds the first tab's handover open until the test resolves it, which gives time to look at
  // both tabs in between.
  const maySave = Promise.withResolvers<void>()
  await first.exposeFunction('maySave', () => maySave.promise)
  await first.evaluate(async () => {
    await nimbrelProbes.strings.setItem('draft', 'old')
    nimbrelProbes.tabLock.onHandover(async () => {
      await Reflect.get(globalThis, 'maySave')()
      await nimbrelProbes.strings.setItem('draft', 'saved at the last moment')
    })
  })

  const second = await app.open('/', { probes: true })
  await heading(second, ELSEWHERE).waitFor()
  await useHere(second)
  await heading(first, 'Moving to the other tab').waitFor()
  // While the handover is pending, neither tab may show the app.
  expect(await heading(first, 'Nimbrel').isVisible()).toBe(false)
  expect(await heading(second, 'Nimbrel').isVisible()).toBe(false)
  maySave.resolve()
  expect(await draftIn(await probesIn(second))).toBe('saved at the last moment')

  await heading(first, ELSEWHERE).waitFor()
  // The tab that gave up the app must be refused late writes, to strings and files alike, or it
  // could overwrite the new owner's data.
  await expect(first.evaluate(() => nimbrelProbes.strings.setItem('draft', 'late'))).rejects.toThrow(ELSEWHERE)
  await expect(first.evaluate(() => nimbrelProbes.files.write('documents/f', new Uint8Array(1)))).rejects.toThrow(
    ELSEWHERE,
  )

  await second.evaluate(() => nimbrelProbes.strings.setItem('draft', 'from the second tab'))
  await useHere(first)
  await heading(first, 'Nimbrel').waitFor()
  expect(await draftIn(await probesIn(first))).toBe('from the second tab')
  await heading(second, ELSEWHERE).waitFor()
  expect(app.complaints).toEqual([])
})

test('when the first tab does not answer, the second asks to close it, and then goes on by itself', async () => {
  await using app = await BrowserApp.start()
  const first = await app.openWithProbes()
  await first.evaluate(async () => {
    await nimbrelProbes.strings.setItem('draft', 'kept')
    // A handover that never settles stands for a tab that hangs.
    nimbrelProbes.tabLock.onHandover(() => new Promise(() => {}))
  })
  const second = await app.open('/', { probes: true })
  await useHere(second)
  await second.getByText('Close it, and Nimbrel will open here.').waitFor()
  await first.close()
  expect(await draftIn(await probesIn(second))).toBe('kept')
})
