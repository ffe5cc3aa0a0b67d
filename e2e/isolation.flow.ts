/*
 * Checks in a real browser what the app, foreign sites and embedded pages can reach. Echo servers
 * record the requests that get through, so a blocked attempt is proved by what the server saw as
 * well as by the error in the page. Embedded pages report by `nimbrel.postMessage`, and
 * `firstWordOf` hands their first message to the test.
 */
import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { encodeHead, RELAY_HEAD_HEADER, RELAY_PATH } from '@/platform/http/wire'
import { startEchoServer } from '@/platform/suites/echo-server.node'
import type { FrameKind } from '@/platform/web-view/frame-policies'
import { BrowserApp } from './browser-app'

/** Shows a page that runs `script`, and gives the first thing that it says. */
function firstWordOf(tab: Page, kind: FrameKind, script: string): Promise<string> {
  // The promise's own `resolve` serves as `onMessage`; messages after the first change nothing.
  return tab.evaluate(
    (page) => new Promise<string>((onMessage) => void nimbrelProbes.showWebView({ ...page, label: 'Page', onMessage })),
    { kind, html: `<script type="module">${script}</script>` },
  )
}

/**
 * Builds a script that runs the attempts one after another and reports the names of those that
 * resolved, such as `compute,worker`. The mapped array turns into text with commas between its
 * items, which makes it a valid object literal. The async wrapper turns a synchronous throw into a
 * rejection.
 */
const trying = (attempts: Record<string, string>) => `
  const worked = []
  for (const [name, attempt] of Object.entries({ ${Object.entries(attempts).map(([name, code]) => `${name}: async () => ${code}`)} })) {
    await attempt().then(() => worked.push(name), () => {})
  }
  nimbrel.postMessage(worked.join())`

test('the app runs no injected script, and reaches other servers only through its host', async () => {
  await using app = await BrowserApp.start()
  const outside = await startEchoServer()
  const tab = await app.openWithProbes()
  const results = await tab.evaluate(async (url) => {
    // An inline script runs as soon as it is appended, so the global would exist by the time it is
    // looked for.
    document.body.append(Object.assign(document.createElement('script'), { text: 'globalThis.injected = true' }))
    const ends = await Promise.allSettled([
      fetch(url, { mode: 'no-cors' }),
      Object.assign(new Image(), { src: url }).decode(),
      nimbrelProbes.http.request(`${url}?through-the-host`),
    ])
    return ['injected' in globalThis, ...ends.map((end) => end.status)]
  }, `${outside.origin}/echo`)
  expect(results).toEqual([false, 'rejected', 'rejected', 'fulfilled'])
  expect(outside.seen).toEqual(['/echo?through-the-host'])
})

test('another site can neither use the relay nor frame the app', async () => {
  await using app = await BrowserApp.start()
  const [foreign, vendor] = [await startEchoServer(), await startEchoServer()]
  const tab = await app.context.newPage()
  await tab.goto(`${foreign.origin}/echo`)
  const headers = { [RELAY_HEAD_HEADER]: encodeHead({ url: `${vendor.origin}/echo`, method: 'GET', headers: [] }) }
  const sent = tab.evaluate(({ url, headers }) => fetch(url, { method: 'POST', headers }), {
    url: app.origin + RELAY_PATH,
    headers,
  })
  await expect(sent).rejects.toThrow('Failed to fetch')
  expect(vendor.seen).toEqual([])

  await tab.setContent(`<iframe src="${app.origin}/"></iframe>`)
  // A missing frame would give undefined and fail, so 0 means that the frame is there without the
  // app's root.
  expect(await tab.frames()[1]?.locator('#root').count()).toBe(0)
})

test.for([
  ['offline', 'compute,worker'],
  ['online', 'compute,worker,web'],
] as const)('an %s page can compute, and reaches nothing of the app', async ([kind, expected]) => {
  await using app = await BrowserApp.start()
  // The `.invalid` domain never resolves, so the browser context answers in its place and the test
  // needs no network.
  await app.context.route('https://web.invalid/**', (route) => route.fulfill({ body: 'from the web' }))
  const tab = await app.openWithProbes()
  const attempts = trying({
    compute: "[eval('1'), await WebAssembly.compile(new Uint8Array([0, 97, 115, 109, 1, 0, 0, 0]))]",
    worker: `new Promise((onmessage, onerror) =>
      Object.assign(new Worker(URL.createObjectURL(new Blob(['postMessage(1)']))), { onmessage, onerror }))`,
    web: "fetch('https://web.invalid/', { mode: 'no-cors' })",
    host: `fetch('${app.origin}${RELAY_PATH}', { method: 'POST', mode: 'no-cors' })`,
    page: 'parent.document.title',
    files: 'navigator.storage.getDirectory()',
    keys: "indexedDB.open('nimbrel-secrets')",
    window: "open('about:blank').close()",
  })
  expect(await firstWordOf(tab, kind, attempts)).toBe(expected)
})

test('an offline page gets out neither by leaving nor by asking for a wider frame', async () => {
  await using app = await BrowserApp.start()
  const outside = await startEchoServer()
  const tab = await app.openWithProbes()
  await firstWordOf(tab, 'offline', `nimbrel.postMessage('going'); location = '${outside.origin}/echo?secret'`)
  // Waiting for the complaint comes first; an empty list of requests would prove nothing while the
  // navigation might still be under way.
  await expect.poll(() => app.complaints.join()).toContain('frame-src')
  expect(outside.seen).toEqual([])

  const wider = `${app.origin}/frames/online.html`
  // Starts listening before the page is shown, so that no message is missed. After the second one
  // it allows 300 ms for anything that follows.
  const greeted = tab.evaluate(
    () =>
      new Promise((resolve) => {
        let greetings = 0
        addEventListener('message', () => ++greetings === 2 && setTimeout(resolve, 300))
      }),
  )
  // The condition keeps the script from navigating again if it should run at the wider address.
  await firstWordOf(tab, 'offline', `nimbrel.postMessage('going'); if (location != '${wider}') location = '${wider}'`)
  await greeted
  // If the frame had not loaded, this would be undefined and not false, so the test also proves
  // that the navigation took place.
  expect(await tab.frame({ url: wider })?.evaluate("'nimbrel' in globalThis")).toBe(false)
})
