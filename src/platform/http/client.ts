/*
 * Turns a transport, which makes a single exchange, into a port shaped like `fetch`. A call first
 * becomes an exchange whose body can be sent more than once; a loop then sends it and either
 * returns the answer or derives the next exchange from a redirect. Failures of sending and of
 * reading a body whole pass through `failureOf`, so that an abort shows as the signal's reason.
 */
import { failureOf } from './failure'
import { isWebAddress, redirected, redirectTarget } from './redirects'
import { type Exchange, type HttpPort, type HttpRequestInit, RedirectRefusedError, type Transport } from './types'

const MAX_REDIRECTS = 20
const WHOLE_READS = ['arrayBuffer', 'blob', 'bytes', 'json', 'text'] as const

/** A stream is read whole, so that a redirect can send it again. */
async function repeatable(body: BodyInit | null): Promise<BodyInit | null> {
  if (!(body instanceof ReadableStream)) return body
  const chunks: Uint8Array[] = []
  for await (const chunk of body) chunks.push(chunk)
  // Sized to the sum of the chunks: pieces of 2 and 3 bytes land at offsets 0 and 2 of 5.
  const bytes = new Uint8Array(chunks.reduce((size, chunk) => size + chunk.length, 0))
  let offset = 0
  for (const chunk of chunks) {
    bytes.set(chunk, offset)
    offset += chunk.length
  }
  return bytes
}

async function firstExchange(input: string | URL | Request, init: RequestInit): Promise<Exchange> {
  const request = input instanceof Request ? input : undefined
  const url = new URL(request?.url ?? String(input))
  if (!isWebAddress(url)) throw new TypeError(`Requests can't be sent by ${url.protocol}`)
  const method = (init.method ?? request?.method ?? 'GET').toUpperCase()
  // Headers in `init` replace those of a request object as a whole; the two are not merged.
  const headers = new Headers(init.headers ?? request?.headers)
  headers.delete('cookie')
  const hasOwnBody = request && method !== 'GET' && method !== 'HEAD'
  const body = await repeatable(init.body ?? (hasOwnBody ? await request.arrayBuffer() : null))
  return { url: url.href, method, headers, body, signal: init.signal ?? request?.signal ?? null }
}

async function send(transport: Transport, exchange: Exchange): Promise<Response> {
  try {
    return await transport(exchange)
  } catch (error) {
    throw failureOf(error, exchange.signal)
  }
}

/** Left to themselves, a browser and a phone report an abort during `text()` and the like as some other failure. */
function finalAnswer(response: Response, { url, signal }: Exchange, wasRedirected: boolean): Response {
  for (const name of WHOLE_READS) {
    // Taken before the property is replaced; looked up inside `value`, it would find the
    // replacement and call itself.
    const read: () => Promise<unknown> = response[name]
    const value = () =>
      read.call(response).catch((error: unknown) => {
        // Malformed JSON is no network failure, so its `SyntaxError` stays as it is.
        throw error instanceof SyntaxError ? error : failureOf(error, signal)
      })
    Object.defineProperty(response, name, { value })
  }
  return Object.defineProperties(response, { url: { value: url }, redirected: { value: wasRedirected } })
}

/** Redirects are followed here and by no transport: left to themselves, they carry a vendor's key to any address. */
export function createHttp(transport: Transport): HttpPort {
  return {
    async request(input, init: HttpRequestInit = {}) {
      const redirect = init.redirect ?? (input instanceof Request ? input.redirect : undefined)
      let exchange = await firstExchange(input, init)
      for (let hops = 0; ; hops++) {
        const response = await send(transport, exchange)
        const target = redirect === 'manual' ? undefined : redirectTarget(exchange, response)
        if (!target) return finalAnswer(response, exchange, hops > 0)
        response.body?.cancel().catch(() => {})
        // `hops` counts the redirects already followed: 20 are followed, and an answer that asks
        // for a 21st is refused.
        if (redirect === 'error' || hops === MAX_REDIRECTS) throw new RedirectRefusedError(target.origin)
        exchange = redirected(exchange, response.status, target, init.followToOtherOrigins ?? false)
      }
    },
  }
}
