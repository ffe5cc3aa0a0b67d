// How an exchange is put into bytes, and how the page and the host pass one between them.
import type { Exchange } from './types'

export const RELAY_PATH = '/relay'
/** The far request's and the far answer's head travel inside one header, out of reach of the browser's own rules. */
export const RELAY_HEAD_HEADER = 'nimbrel-relay-head'

export type HeaderList = [name: string, value: string][]

export interface RequestHead {
  url: string
  method: string
  headers: HeaderList
}

export interface ResponseHead {
  status: number
  statusText: string
  headers: HeaderList
}

const STATUSES_WITHOUT_BODY = [204, 205, 304]

export function encodeHead(head: RequestHead | ResponseHead): string {
  return encodeURIComponent(JSON.stringify(head))
}

export function decodeHead<Head extends RequestHead | ResponseHead>(text: string): Head {
  return JSON.parse(decodeURIComponent(text))
}

/** Any kind of body as bytes, with the content type that goes with them (a form's holds its boundary). */
export async function encodeBody(exchange: Exchange): Promise<{ headers: HeaderList; body: ArrayBuffer | null }> {
  const headers = new Headers(exchange.headers)
  if (exchange.body === null) return { headers: [...headers], body: null }
  const encoded = new Response(exchange.body)
  const contentType = encoded.headers.get('content-type')
  if (contentType && !headers.has('content-type')) headers.set('content-type', contentType)
  return { headers: [...headers], body: await encoded.arrayBuffer() }
}

export function responseOf({ status, statusText, headers }: ResponseHead, body: ReadableStream | null): Response {
  return new Response(STATUSES_WITHOUT_BODY.includes(status) ? null : body, {
    status,
    statusText,
    headers: headers.filter(([name]) => name !== 'set-cookie'),
  })
}
