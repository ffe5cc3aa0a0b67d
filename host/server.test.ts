/*
 * Runs one real host over a small folder of files and sends it raw HTTP requests, with an echo
 * server as the far side of the relay. The files are written before the host starts, and each
 * holds its own name, so a body tells which file was served. `ask` sends a request as given;
 * `relayed` builds on it and makes one that the relay accepts, unless a test overrides a part. All
 * tests share the host and the echo server, whose list of seen requests is emptied before each
 * test.
 */
import { once } from 'node:events'
import { mkdirSync, writeFileSync } from 'node:fs'
import { type IncomingMessage, type OutgoingHttpHeaders, request } from 'node:http'
import { type AddressInfo, createServer } from 'node:net'
import { dirname, join } from 'node:path'
import { text } from 'node:stream/consumers'
import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import { dataDirectory } from '@/platform/environment/data-directory.node'
import { createNodeTransport } from '@/platform/http/transport.node'
import { decodeHead, encodeHead, type HeaderList, RELAY_HEAD_HEADER, RELAY_PATH } from '@/platform/http/wire'
import { startEchoServer } from '@/platform/suites/echo-server.node'
import { builtApp } from './built-app'
import { startHost } from './server'

/**
 * A dash, 32 hex digits and an extension are what `NEVER_CHANGES` looks for, so this file gets the
 * lasting cache header.
 */
const BUNDLE = `_expo/entry-${'0'.repeat(32)}.js`
// Only `app` is served. `app-private` begins with the same letters, so it would slip through a
// prefix check that forgot the separator.
for (const name of ['app/index.html', `app/${BUNDLE}`, 'app/assets/a b.wasm', 'app-private/key.txt', 'key.txt']) {
  const path = join(dataDirectory(), name)
  mkdirSync(dirname(path), { recursive: true })
  writeFileSync(path, name)
}

const CONNECT_TIMEOUT_MS = 1500
const host = await startHost(builtApp(join(dataDirectory(), 'app')), 0, createNodeTransport(CONNECT_TIMEOUT_MS))
const vendor = await startEchoServer()
const { port } = new URL(host.origin)
afterAll(host.close)
beforeEach(() => void vendor.seen.splice(0))

/** Not `fetch`: it would tidy the paths and headers that these tests are about. */
async function ask(path: string, headers: OutgoingHttpHeaders = {}, method = 'GET') {
  // Node throws on a header whose value is undefined. Dropping those lets a test remove a header
  // that `relayed` sets, as `{ origin: undefined }` does.
  const defined = Object.fromEntries(Object.entries(headers).filter(([, value]) => value !== undefined))
  // `once` also rejects when the request emits an error, so a failed connection fails the test at
  // once.
  const [answer] = (await once(request(host.origin, { path, method, headers: defined }).end(), 'response')) as [
    IncomingMessage,
  ]
  return { status: answer.statusCode, headers: answer.headers, body: await text(answer) }
}

/**
 * `own` goes on the request to the host and is spread last, so it wins over the defaults.
 * `headers` travel inside the encoded head and are meant for the far server, and `method` changes
 * only the outer request.
 */
function relayed(url: string, own: OutgoingHttpHeaders = {}, headers: HeaderList = [], method = 'POST') {
  const head = { [RELAY_HEAD_HEADER]: encodeHead({ url, method: 'GET', headers }) }
  return ask(RELAY_PATH, { origin: host.origin, 'sec-fetch-site': 'same-origin', ...head, ...own }, method)
}

describe('the whole host', () => {
  test('listens on the loopback address, and answers as localhost too', async () => {
    expect(host.origin).toBe(`http://127.0.0.1:${port}`)
    expect((await ask('/', { host: `localhost:${port}` })).status).toBe(200)
  })

  // The whole name and port must match: these are a foreign name with the right port, one that
  // merely begins with `localhost`, the right address with a wrong port, and a name without a
  // port.
  test.each([`rebound.invalid:${port}`, `localhost.rebound.invalid:${port}`, '127.0.0.1:1', 'localhost'])(
    'refuses the name %s',
    async (name) => {
      for (const path of ['/', `/${BUNDLE}`, '/frames/offline.html']) {
        expect((await ask(path, { host: name })).status).toBe(403)
      }
      // The origin agrees with the false name here, so the relay's own check would let this pass.
      // Only the check of the host name can give the 403.
      expect((await relayed(`${vendor.origin}/echo`, { host: name, origin: `http://${name}` })).status).toBe(403)
      expect(vendor.seen).toEqual([])
    },
  )
})

describe('files', () => {
  // `/session/42` has no extension and is no file, so it falls back to the index page. `%20` is
  // decoded before the file is looked up.
  test.each([
    ['/', 'app/index.html', 'text/html; charset=utf-8', 'no-cache'],
    ['/session/42?x=1', 'app/index.html', 'text/html; charset=utf-8', 'no-cache'],
    [`/${BUNDLE}`, `app/${BUNDLE}`, 'text/javascript; charset=utf-8', 'max-age=31536000, immutable'],
    ['/assets/a%20b.wasm', 'app/assets/a b.wasm', 'application/wasm', 'no-cache'],
  ])('%s is served', async (path, body, type, caching) => {
    expect(await ask(path)).toMatchObject({ body, headers: { 'content-type': type, 'cache-control': caching } })
  })

  // Each path has an extension and no `accept` header is sent, so none falls back to the index
  // page. `%00` makes `stat` throw and `%zz` makes the decoding throw, and both end as a missing
  // file. `constructor` is a name that plain objects inherit, but a `Map` does not find it.
  test.each([
    '/../key.txt',
    '/%2e%2e/key.txt',
    '/..%2fapp-private/key.txt',
    '/%00.txt',
    '/%zz.txt',
    '/_expo/gone.js',
    '/frames/constructor.html',
  ])('%s is not', async (path) => {
    expect((await ask(path)).status).toBe(404)
  })
})

describe('the relay', () => {
  // The rows vary the two headers separately: with "null" only the origin is wrong, and in the
  // last row only `sec-fetch-site` is.
  test.each([
    ['another origin', { origin: 'https://other.invalid', 'sec-fetch-site': 'cross-site' }],
    ['another port of this machine', { origin: 'http://127.0.0.1:1', 'sec-fetch-site': undefined }],
    ['the origin "null"', { origin: 'null' }],
    ['no origin', { origin: undefined }],
    ['a request that the browser calls cross-site', { 'sec-fetch-site': 'cross-site' }],
  ])('refuses %s', async (_name, headers) => {
    // The origin is checked before the method, so even OPTIONS and GET get 403 and not 405.
    for (const method of ['POST', 'OPTIONS', 'GET']) {
      const answer = await relayed(`${vendor.origin}/echo`, headers, [], method)
      expect(answer.status).toBe(403)
      expect(answer.headers).not.toHaveProperty('access-control-allow-origin')
    }
    expect(vendor.seen).toEqual([])
  })

  // `nowhere` does not even parse as a URL; the others parse, but are no web addresses.
  test.each(['file:///etc/hostname', 'data:text/plain,x', 'nowhere'])('refuses the address %s', async (url) => {
    expect((await relayed(url)).status).toBe(400)
  })

  // The 307 travels inside the relay's head while the outer status is 200, so a browser sees
  // nothing to follow. The single entry in `vendor.seen` shows that `/echo` was never asked for.
  test('follows no redirect', async () => {
    const path = '/redirect?status=307&to=/echo'
    const answer = await relayed(vendor.origin + path)
    expect(decodeHead(String(answer.headers[RELAY_HEAD_HEADER]))).toMatchObject({ status: 307 })
    expect(answer.headers).not.toHaveProperty('location')
    expect(vendor.seen).toEqual([path])
  })

  // The outer cookie and referer stay behind because the relay copies only the headers in the
  // encoded head, and it deletes a cookie from those too.
  test('passes on no cookie, and nothing that the browser added', async () => {
    const answer = await relayed(`${vendor.origin}/echo`, { cookie: 'a=1', referer: host.origin }, [
      ['Cookie', 'b=2'],
      ['authorization', 'Bearer sk-1'],
    ])
    const { authorization, cookie, referer, origin } = JSON.parse(answer.body).headers
    expect([authorization, cookie, referer, origin]).toEqual(['Bearer sk-1', undefined, undefined, undefined])
    expect(JSON.stringify(answer.headers)).not.toContain('visitor')
  })

  // The mute server accepts the connection but never says a word, so the TLS handshake cannot
  // finish and the transport's time limit must end it. `unref` keeps this unclosed server from
  // holding the process open.
  test('gives up on a server that never finishes connecting', async () => {
    const mute = createServer().unref()
    await once(mute.listen(0, '127.0.0.1'), 'listening')
    const answer = await relayed(`https://127.0.0.1:${(mute.address() as AddressInfo).port}/`)
    expect(answer).toMatchObject({ status: 502, body: expect.stringMatching(/Connect Timeout/) })
  })
})
