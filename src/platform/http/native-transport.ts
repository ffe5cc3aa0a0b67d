import { failureOf } from './failure'
import type { Exchange, Transport } from './types'

interface Guard {
  fail(error: unknown): never
  /** The answer is over, in whatever way. */
  finish(): void
  hangUp(): void
}

function guardedStream(source: ReadableStream<Uint8Array>, guard: Guard): ReadableStream<Uint8Array> {
  // Taken late: looking at `body` must leave `text()` possible.
  let reader: ReadableStreamDefaultReader<Uint8Array> | undefined
  async function pull(controller: ReadableStreamDefaultController<Uint8Array>): Promise<void> {
    reader ??= source.getReader()
    const piece = await reader.read().catch(guard.fail)
    if (!piece.done) return controller.enqueue(piece.value)
    guard.finish()
    controller.close()
  }
  return new ReadableStream({ pull, cancel: guard.hangUp }, { highWaterMark: 0 })
}

/** Changes the answer in place, since the phone's `Response` class can't be given a stream. */
function guarded(response: Response, guard: Guard): Response {
  const { arrayBuffer, text } = response
  const headers = new Headers(response.headers)
  headers.delete('set-cookie')
  const whole = (read: () => Promise<unknown>) => () => read.call(response).finally(guard.finish)
  let known: { source: unknown; body: ReadableStream | null } | undefined
  function body(): ReadableStream | null {
    // `clone` gives the answer another stream.
    const source: Response['body'] = Reflect.get(Object.getPrototypeOf(response), 'body', response)
    if (!known || known.source !== source) known = { source, body: source && guardedStream(source, guard) }
    return known.body
  }
  return Object.defineProperties(response, {
    headers: { value: headers },
    body: { get: body },
    arrayBuffer: { value: whole(arrayBuffer), configurable: true },
    text: { value: whole(text), configurable: true },
  })
}

function nativeHeaders({ headers: given, body }: Exchange): Headers {
  const headers = new Headers(given)
  // The system would keep answers on disk, with their addresses, and give them to a request with another key.
  if (!headers.has('cache-control')) headers.set('cache-control', 'no-store')
  if (body instanceof URLSearchParams && !headers.has('content-type')) {
    headers.set('content-type', 'application/x-www-form-urlencoded;charset=UTF-8')
  }
  return headers
}

/**
 * Brings the phone's streaming client to the port's contract. By itself it fails with errors of its own, and lets a
 * request run on when its body is cancelled: the vendor would go on answering, and billing.
 */
export function createNativeTransport(
  send: (url: string, init: Omit<Exchange, 'url'>) => Promise<Response>,
): Transport {
  return async (exchange) => {
    const { url, method, body, signal } = exchange
    const line = new AbortController()
    const finish = () => signal?.removeEventListener('abort', hangUp)
    function hangUp(): void {
      finish()
      line.abort(signal?.reason)
    }
    function fail(error: unknown): never {
      finish()
      throw failureOf(error, signal)
    }
    if (signal?.aborted) hangUp()
    else signal?.addEventListener('abort', hangUp)
    const response = await send(url, { method, body, headers: nativeHeaders(exchange), signal: line.signal }).catch(
      fail,
    )
    return guarded(response, { fail, finish, hangUp })
  }
}
