/*
 * Decides whether an answer is a redirect, and what the next request may take along. `redirected`
 * derives a new exchange and leaves the old one as it was. Another server gets only a GET or HEAD
 * that the caller allowed to leave, with a few harmless headers.
 */
import { type Exchange, RedirectRefusedError } from './types'

const REDIRECT_STATUSES = [301, 302, 303, 307, 308]
const HARMLESS_HEADERS = ['accept', 'accept-language', 'range', 'user-agent']

export function redirectTarget(exchange: Exchange, response: Response): URL | undefined {
  // A relative location counts from the address just asked. Without a location, even a 302 is an
  // ordinary answer.
  const location = response.headers.get('location')
  return location !== null && REDIRECT_STATUSES.includes(response.status) ? new URL(location, exchange.url) : undefined
}

export function isWebAddress(url: URL): boolean {
  return url.protocol === 'https:' || url.protocol === 'http:'
}

/** A step up from http to https on the usual ports reaches the same server. */
function isSameServer(from: URL, to: URL): boolean {
  // `port` is empty for a scheme's default, so http on 8080 doesn't qualify.
  return to.origin === from.origin || (from.port === '' && to.origin === `https://${from.hostname}`)
}

function keepHeaders(headers: Headers, keep: (name: string) => boolean): Headers {
  return new Headers([...headers].filter(([name]) => keep(name)))
}

/** The request that a redirect leads to; fails where it must not be sent. */
export function redirected(exchange: Exchange, status: number, to: URL, followToOtherOrigins: boolean): Exchange {
  const onlyReads = exchange.method === 'GET' || exchange.method === 'HEAD'
  const next = { ...exchange, url: to.href }
  if (!isSameServer(new URL(exchange.url), to)) {
    if (!followToOtherOrigins || !onlyReads || !isWebAddress(to)) throw new RedirectRefusedError(to.origin)
    return { ...next, headers: keepHeaders(next.headers, (name) => HARMLESS_HEADERS.includes(name)) }
  }
  // 303 turns a PUT into a GET, but 301 and 302 do so only to a POST; 307 and 308 repeat the
  // request unchanged.
  const turnsIntoGet = status === 303 ? !onlyReads : status < 303 && exchange.method === 'POST'
  if (!turnsIntoGet) return next
  // These headers describe the body, which is dropped.
  const headers = keepHeaders(next.headers, (name) => !name.startsWith('content-'))
  return { ...next, method: 'GET', body: null, headers }
}
