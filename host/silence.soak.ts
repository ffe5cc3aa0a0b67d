/*
 * Keeps two relayed answers open past Node's own time limits and then has the echo server finish
 * them, to show that the host cuts neither off.
 */
import { request } from 'node:http'
import { text } from 'node:stream/consumers'
import { expect, test } from 'vitest'
import { sleep } from '@/core/async'
import { http } from '@/platform/http'
import { encodeHead, RELAY_HEAD_HEADER, RELAY_PATH } from '@/platform/http/wire'
import { startEchoServer } from '@/platform/suites/echo-server.node'
import { builtApp } from './built-app'
import { startHost } from './server'

/** Node's limits are five minutes, checked every half minute. */
const SILENCE_MS = 340_000

test('an answer may be silent for longer than Node would wait, before its head and after', async () => {
  const host = await startHost(builtApp('.'), 0)
  const vendor = await startEchoServer()
  const relayed = (path: string) =>
    new Promise<string>((resolve, reject) => {
      const head = encodeHead({ url: vendor.origin + path, method: 'GET', headers: [] })
      const headers = { origin: host.origin, [RELAY_HEAD_HEADER]: head }
      request(host.origin + RELAY_PATH, { method: 'POST', headers }, (answer) =>
        resolve(text(answer).then((body) => `${answer.statusCode} ${body}`)),
      )
        .on('error', reject)
        .end()
    })

  // Both requests start before the sleep and are awaited after `/finish`, so one silence covers
  // the two. An answer cut off midway makes `text` reject, which fails the test.
  const answers = Promise.all([relayed('/stream'), relayed('/silent')])
  await sleep(SILENCE_MS)
  // This goes straight to the echo server and not through the host.
  await http.request(`${vendor.origin}/finish`)
  expect(await answers).toEqual(['200 雨', expect.stringMatching(/^200 /)])
  host.close()
})
