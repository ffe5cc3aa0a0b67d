import type { IncomingMessage, ServerResponse } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { errorMessage } from '@/core/errors/error-message'
import { isWebAddress } from '@/platform/http/redirects'
import type { Exchange, Transport } from '@/platform/http/types'
import { decodeHead, encodeHead, RELAY_HEAD_HEADER, type RequestHead } from '@/platform/http/wire'
import { isFromOwnPage, refuse } from './refusals'

function wantedBy(request: IncomingMessage): Pick<Exchange, 'url' | 'method' | 'headers'> | undefined {
  try {
    const head = decodeHead<RequestHead>(String(request.headers[RELAY_HEAD_HEADER]))
    const headers = new Headers(head.headers)
    headers.delete('cookie')
    return isWebAddress(new URL(head.url)) ? { url: head.url, method: head.method, headers } : undefined
  } catch {
    return undefined
  }
}

/** The answer is bytes to the browser, whatever it claims to be: it can set no cookie and never shows as our page. */
async function passOn(answer: Response, response: ServerResponse): Promise<void> {
  response.writeHead(200, {
    'content-type': 'application/octet-stream',
    'cache-control': 'no-store',
    [RELAY_HEAD_HEADER]: encodeHead({
      status: answer.status,
      statusText: answer.statusText,
      headers: [...answer.headers],
    }),
  })
  response.flushHeaders()
  // When either side breaks off, the other is cut too: half an answer must not look whole.
  await pipeline(answer.body ?? [], response).catch(() => {})
}

/**
 * Sends one request for the page, to the address that the page names and no other: a redirect goes back to the page
 * unfollowed. Nothing of it is logged.
 */
export async function relay(transport: Transport, request: IncomingMessage, response: ServerResponse): Promise<void> {
  if (!isFromOwnPage(request)) return refuse(response, 403, "Only Nimbrel's own page may send requests through here.")
  if (request.method !== 'POST') return refuse(response, 405, 'A request is handed over by POST.')
  const wanted = wantedBy(request)
  if (!wanted) return refuse(response, 400, 'The request names no web address.')

  const pageLeft = new AbortController()
  response.on('close', () => pageLeft.abort())
  const body = await buffer(request)
  await transport({ ...wanted, body: body.length > 0 ? new Uint8Array(body) : null, signal: pageLeft.signal }).then(
    (answer) => passOn(answer, response),
    (error: unknown) => refuse(response, 502, errorMessage(error)),
  )
}
