import { createHttp } from './client'
import type { Transport } from './types'
import {
  decodeHead,
  encodeBody,
  encodeHead,
  RELAY_HEAD_HEADER,
  RELAY_PATH,
  type ResponseHead,
  responseOf,
} from './wire'

/** A page may not call other origins as it likes, so the host that serves it does. */
const transport: Transport = async (exchange) => {
  const { url, method, signal } = exchange
  const { headers, body } = await encodeBody(exchange)
  const answer = await fetch(RELAY_PATH, {
    method: 'POST',
    headers: { [RELAY_HEAD_HEADER]: encodeHead({ url, method, headers }) },
    body,
    signal,
    credentials: 'omit',
    cache: 'no-store',
  })
  const head = answer.headers.get(RELAY_HEAD_HEADER)
  if (head === null) throw new TypeError(await answer.text())
  return responseOf(decodeHead<ResponseHead>(head), answer.body)
}

export const http = createHttp(transport)
