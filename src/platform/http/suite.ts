/*
 * Holds an HTTP port to its contract, whichever transport lies below it. The cases talk to two
 * servers whose origins come from the surroundings, and `echo` returns a request as the server
 * received it. Further requests steer a server or question it: they finish or break a stream that
 * is still open, or tell how many requests are waiting. That is how a case can check the far side
 * of an abort or of a refused redirect.
 */
import { equal, eventually, fails, toBytes } from '@/platform/suites/checks'
import type { Suite, Surroundings } from '@/platform/suites/types'
import type { HttpPort } from './types'

interface Echo {
  method: string
  url: string
  headers: Record<string, string | undefined>
  body: string
}

const KEY = { 'x-api-key': 'sk-secret' }

/**
 * The target is encoded, or its own `&` would end the `to` parameter early.
 */
const redirect = (origin: string, status: number, to: string) =>
  `${origin}/redirect?status=${status}&to=${encodeURIComponent(to)}`

/**
 * Makes a case out of a function of two origins; one that needs a single server leaves the second
 * out.
 */
const withServers = (run: (origin: string, other: string) => Promise<void>) => async (surroundings: Surroundings) =>
  run(...(await surroundings.echoOrigins()))

export function httpSuite(http: HttpPort): Suite {
  const echo = async (...call: Parameters<typeof http.request>): Promise<Echo> => (await http.request(...call)).json()
  const json = async (url: string) => (await http.request(url)).json()

  // Returns a reader that is surely in the middle of an answer, since the first piece has been
  // read. The character takes three bytes in UTF-8 and is split: two arrive here, the third only
  // after `/finish`.
  async function openStream(origin: string, signal?: AbortSignal) {
    const reader = (await http.request(`${origin}/stream`, { signal })).body?.getReader()
    if (!reader) throw new Error('The answer has no body')
    equal((await reader.read()).value, toBytes('雨').subarray(0, 2))
    return reader
  }

  return {
    'sends method, address, headers and body as given': withServers(async (origin) => {
      const headers = { ...KEY, 'User-Agent': 'nimbrel', 'Content-Type': 'application/json' }
      // The method is given in small letters and must arrive in capitals, while `%20` must arrive
      // undecoded.
      const got = await echo(new URL(`${origin}/echo?q=a%20b`), { method: 'put', headers, body: '"雨"' })
      equal([got.method, got.url, got.body], ['PUT', '/echo?q=a%20b', '"雨"'])
      equal(
        ['x-api-key', 'user-agent', 'content-type', 'origin', 'referer'].map((name) => got.headers[name]),
        ['sk-secret', 'nimbrel', 'application/json', undefined, undefined],
      )
    }),

    'takes a request object, bytes, a stream and a form': withServers(async (origin) => {
      const url = `${origin}/echo`
      const fromObject = await echo(new Request(url, { method: 'POST', headers: KEY, body: 'text' }))
      equal([fromObject.body, fromObject.headers['x-api-key']], ['text', 'sk-secret'])
      // Far more than one network packet holds, so a body that is cut short shows in the length.
      equal((await echo(url, { method: 'POST', body: toBytes('x'.repeat(5e6)) })).body.length, 5e6)
      equal((await echo(url, { method: 'POST', body: new Blob(['str', 'eam']).stream() })).body, 'stream')

      const form = new FormData()
      form.append('file', new Blob(['sound']), 'voice.wav')
      const { body, headers } = await echo(url, { method: 'POST', body: form })
      // The boundary is chosen while the form is encoded, so the header must name the very one
      // that closes the part in the body.
      const boundary = headers['content-type']?.split('multipart/form-data; boundary=')[1]
      equal([body.includes('filename="voice.wav"'), body.includes(`sound\r\n--${boundary}--`)], [true, true])
    }),

    'passes every status on, and unpacks a packed answer': withServers(async (origin) => {
      // An error status is an answer too: it must not throw, and its headers and text must arrive.
      // Only 204 comes without text.
      for (const status of [200, 204, 401, 403, 429, 502]) {
        const response = await http.request(`${origin}/status?is=${status}`)
        const got = [response.status, response.headers.get('retry-after'), await response.text()]
        equal(got, [status, '7', status === 204 ? '' : 'why'])
      }
      equal(await (await http.request(`${origin}/gzip`)).text(), 'unpacked')
    }),

    'knows no cookies': withServers(async (origin) => {
      // A cookie set by hand is dropped, and `set-cookie` is hidden from the caller. The request
      // after this one shows that no cookie was stored either.
      const first = await http.request(`${origin}/echo`, { headers: { cookie: 'mine=1' } })
      equal([first.headers.get('set-cookie'), (await first.json()).headers.cookie], [null, undefined])
      equal((await echo(`${origin}/echo`)).headers.cookie, undefined)
    }),

    'hands an answer on as it arrives': withServers(async (origin) => {
      const reader = await openStream(origin)
      // A port that gathered the whole answer first would never get here: it would still be
      // waiting in `openStream`.
      await http.request(`${origin}/finish`)
      equal((await reader.read()).value, toBytes('雨').subarray(2))
      equal((await reader.read()).done, true)
    }),

    'an answer that breaks off fails, and so does none at all': withServers(async (origin) => {
      const reader = await openStream(origin)
      await http.request(`${origin}/break`)
      await fails(reader.read(), /TypeError/)
      await fails(http.request(`${origin}/hang-up`), /TypeError/)
      // Another scheme fails with the same kind of error as a lost connection.
      await fails(http.request('file:///etc/hostname'), /TypeError/)
    }),

    'an abort reaches the server, before and during the answer': withServers(async (origin) => {
      const stop = new AbortController()
      const silent = http.request(`${origin}/silent`, { signal: stop.signal })
      const reader = await openStream(origin, stop.signal)
      const left = await openStream(origin)
      const whole = (await http.request(`${origin}/stream`, { signal: stop.signal })).text()
      // Four requests are open by now: one still unanswered, two streams under the signal, and
      // `left`, which has none. Aborting before all four have arrived would prove nothing about
      // the server.
      await eventually(() => json(`${origin}/waiting`), 4)
      stop.abort()
      // The signal ends the first three, even though `reader.read()` is called only after the
      // abort. `left` has to be let go by cancelling its body alone, or the count below never
      // falls to 0.
      await Promise.all([...[silent, reader.read(), whole].map((call) => fails(call, /AbortError/)), left.cancel()])
      await eventually(() => json(`${origin}/waiting`), 0)
      // A signal that was aborted beforehand must fail a new request as well.
      await fails(http.request(`${origin}/echo`, { signal: stop.signal }), /AbortError/)
    }),

    'follows a redirect within the origin, unless told not to': withServers(async (origin) => {
      const post = { method: 'POST', headers: KEY, body: 'text' }
      const response = await http.request(redirect(origin, 307, '/echo'), post)
      const repeated: Echo = await response.json()
      equal([response.url, response.redirected], [`${origin}/echo`, true])
      equal([repeated.method, repeated.body, repeated.headers['x-api-key']], ['POST', 'text', 'sk-secret'])
      // Unlike the 307 above, a 303 asks for the result with a GET, so the body must be gone.
      const seeOther = await echo(redirect(origin, 303, '/echo'), post)
      equal([seeOther.method, seeOther.body], ['GET', ''])

      equal((await http.request(redirect(origin, 302, '/echo'), { redirect: 'manual' })).status, 302)
      await fails(http.request(redirect(origin, 302, '/echo'), { redirect: 'error' }), /RedirectRefusedError/)
      // With an empty `to` the address redirects to itself, so this goes round until the limit on
      // redirects ends it.
      await fails(http.request(redirect(origin, 302, '?status=302&to=')), /RedirectRefusedError/)
    }),

    'no redirect carries a key or a body to another origin': withServers(async (origin, other) => {
      // 307 keeps method and body, so following it with a POST would hand the body over.
      const away = redirect(origin, 307, `${other}/echo`)
      await fails(http.request(away, { headers: KEY }), /RedirectRefusedError/)
      // Leave to go to other origins covers GET and HEAD, not a POST.
      await fails(http.request(away, { method: 'POST', body: 'x', followToOtherOrigins: true }), /RedirectRefusedError/)
      // The other server lists what it was asked for. This question is the sole entry, so neither
      // refused call got there; it must come before the permitted call below, which would be
      // listed too.
      equal(await json(`${other}/seen`), ['/seen'])

      const { headers } = await echo(away, { headers: { ...KEY, accept: 'image/png' }, followToOtherOrigins: true })
      equal([headers['x-api-key'], headers.accept], [undefined, 'image/png'])
    }),
  }
}
