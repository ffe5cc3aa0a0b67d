/*
 * Checks, without a server, which targets `redirected` follows and which it refuses, each time for
 * a 302 answer to a GET.
 */
import { expect, test } from 'vitest'
import { redirected } from './redirects'
import { RedirectRefusedError } from './types'

const follow = (url: string, to: string, followToOtherOrigins = false) =>
  redirected(
    { url, method: 'GET', headers: new Headers(), body: null, signal: null },
    302,
    new URL(to),
    followToOtherOrigins,
  )

test('a step up to https is followed', () => {
  expect(follow('http://a.invalid/v1', 'https://a.invalid/v1').url).toBe('https://a.invalid/v1')
})

// In order: a step down to http, a subdomain, another port, a step up from an unusual port, and an
// address whose host is `b.invalid`, since what stands before the @ is user information.
test.each([
  ['https://a.invalid/', 'http://a.invalid/'],
  ['https://a.invalid/', 'https://b.a.invalid/'],
  ['https://a.invalid/', 'https://a.invalid:8443/'],
  ['http://a.invalid:8080/', 'https://a.invalid/'],
  ['https://a.invalid/', 'https://a.invalid@b.invalid/'],
])('%s may not redirect to %s', (from, to) => {
  expect(() => follow(from, to)).toThrow(RedirectRefusedError)
})

test('a download is not led to a local file', () => {
  expect(() => follow('https://a.invalid/', 'file:///etc/hostname', true)).toThrow(RedirectRefusedError)
})
