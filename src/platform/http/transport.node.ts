import { Agent, fetch as fetchThrough } from 'undici'
import { errorMessage } from '@/core/errors/error-message'
import type { Transport } from './types'
import { encodeBody, responseOf } from './wire'

const CONNECT_TIMEOUT_MS = 30_000
const NO_LIMIT = 0

/** Node's own `fetch` gives up after five silent minutes, and a reasoning model can think for longer. */
export function createNodeTransport(connectTimeout = CONNECT_TIMEOUT_MS): Transport {
  const dispatcher = new Agent({ connectTimeout, headersTimeout: NO_LIMIT, bodyTimeout: NO_LIMIT })
  return async (exchange) => {
    const { url, method, signal } = exchange
    const { headers, body } = await encodeBody(exchange)
    const init = { method, headers, body, signal, dispatcher, redirect: 'manual' } as const
    const answer = await fetchThrough(url, init).catch((error: Error) => {
      // All that the error itself says is "fetch failed".
      const cause = error.cause instanceof AggregateError ? error.cause.errors[0] : error.cause
      throw new TypeError(cause ? `fetch failed: ${errorMessage(cause)}` : error.message, { cause })
    })
    const head = { status: answer.status, statusText: answer.statusText, headers: [...answer.headers] }
    return responseOf(head, answer.body as ReadableStream | null)
  }
}
