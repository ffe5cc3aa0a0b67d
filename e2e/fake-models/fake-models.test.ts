/*
 * Tests the fake model server through real HTTP: the order of its answers, what it records, how it
 * reports mistakes in a script, and how it paces, stalls and breaks off streams. Each test gets a
 * server of its own, closed afterwards. `post` sends a raw request through `fetch`, `say` asks
 * through a vendor's client, and `openStream` leaves the response unread, which the tests of
 * backpressure and of hanging up depend on.
 */
import { once } from 'node:events'
import { type IncomingMessage, request } from 'node:http'
import { text } from 'node:stream/consumers'
import { setTimeout as sleep } from 'node:timers/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type Answer, type FakeModels, stall, startFakeModels } from './index'
import { ask, CLIENTS } from './vendor-clients'

let fake: FakeModels
beforeEach(async () => {
  fake = await startFakeModels()
})
afterEach(() => fake.close())

const STREAM = '{"model":"m","stream":true}'
const post = (path = '/v1/chat/completions', body = STREAM) => fetch(fake.origin + path, { method: 'POST', body })
const say = async () => (await ask(CLIENTS.chat(fake), false)).text

/** A response of which nothing is read until the test does. */
async function openStream(path = '/v1/chat/completions'): Promise<IncomingMessage> {
  // Node keeps a response paused until something consumes it, so the server soon finds its writes
  // held up.
  const [response] = await once(request(fake.origin + path, { method: 'POST' }).end(STREAM), 'response')
  return response
}

test('answers in order, then by default; a model list takes no answer', async () => {
  fake.answerByDefault('Default')
  // The empty string is a real answer and takes its place in the queue.
  fake.answer('', async ({ body }) => `You asked ${body.model}`)
  // If the model list used up an answer, the first `say` below would not get the empty string.
  await fetch(`${fake.urls.openai}/models`)
  expect([await say(), await say(), await say(), await say()]).toEqual([
    '',
    'You asked fake-model',
    'Default',
    'Default',
  ])
})

test('records a request under any prefix, and sends no CORS headers', async () => {
  fake.answer('Hi')
  const response = await fetch(`${fake.origin}/api/v1/chat/completions?version=2`, {
    method: 'POST',
    headers: { 'X-Title': 'Nimbrel', Origin: 'http://localhost' },
    body: STREAM,
  })
  await response.text()
  expect(response.headers.has('access-control-allow-origin')).toBe(false)
  expect(fake.requests).toMatchObject([
    {
      path: '/api/v1/chat/completions',
      query: { version: '2' },
      headers: { 'x-title': 'Nimbrel' },
      body: { model: 'm', stream: true },
      ending: 'answered',
    },
  ])
})

test.each<{ says: string; answer?: Answer; path?: string; body?: string; status?: number }>([
  { says: 'no reply is queued for POST /v1/chat/completions' },
  { says: 'there is no endpoint POST /v1/other', path: '/v1/other', status: 404 },
  { says: 'came without a JSON object', answer: 'Hi', body: '{' },
  { says: 'the answer threw Error: Oops', answer: () => Promise.reject(new Error('Oops')) },
  { says: '0 is no piece size', answer: { pace: { pieceSize: 0 } } },
  { says: 'waits for piece 2, but the reply has 1', answer: { parts: ['Hi'], fault: stall(2) } },
  { says: 'only with ?alt=sse', answer: 'Hi', path: '/v1beta/models/m:streamGenerateContent' },
  { says: 'images are not streamed', answer: {}, path: '/v1/images/generations' },
])('fails loudly: $says', async ({ says, answer, path, body, status = 400 }) => {
  // Rows without an answer pass `undefined`, which leaves the server with nothing to reply.
  fake.answerByDefault(answer)
  const response = await post(path, body)
  expect(response.status).toBe(status)
  expect((await response.json()).error.message).toContain(says)
  // A request that fails is recorded as well.
  expect(fake.requests).toHaveLength(1)
})

test.each(['reset', 'close'] as const)('%s ends a stalled stream', async (method) => {
  fake.answer({ parts: ['Hi'], fault: stall() })
  const response = await post()
  // Picked up before the method runs, because `reset` empties the list.
  const [stalled] = fake.requests
  await fake[method]()
  // The status and headers have already arrived, so it is reading the body that fails.
  await expect(response.text()).rejects.toThrow()
  expect(stalled?.ending).toBe('cut-off')
})

test('reset goes back to the options', async () => {
  // The server from `beforeEach` has no options, so another one takes its place; `afterEach`
  // closes that one.
  await fake.close()
  fake = await startFakeModels({ key: 'key', defaultAnswer: 'As started' })
  // One of the two answers stays in the queue, for `reset` to drop.
  fake.answer('First', 'Left over')
  await say()
  fake.answerByDefault('Changed')
  fake.requireKey('changed')
  fake.reset()
  expect(await say()).toBe('As started')
  // The request before the reset is gone; this is the one just made.
  expect(fake.requests).toHaveLength(1)
  // `post` sends no key, so 401 shows that one is still required after the reset.
  expect((await post()).status).toBe(401)
})

test('all pieces before a break-off reach the client', async () => {
  // The pieces are `aa`, `bb` and `cc`, and the connection breaks after the second.
  fake.answer({ parts: ['aabbcc'], pace: { pieceSize: 2 }, fault: { kind: 'break-off', afterPieces: 2 } })
  const response = await openStream()
  let received = ''
  response.on('data', (chunk) => {
    received += chunk
  })
  await once(response, 'error')
  // `\w+` needs at least one character, which skips the opening chunk with its empty content.
  expect(received.match(/(?<="content":")\w+/g)).toEqual(['aa', 'bb'])
})

test('waits before each piece', async () => {
  fake.answer({ parts: ['abcd'], pace: { pieceSize: 1, delayMs: 25 } })
  const start = performance.now()
  // Four pieces of one character wait 25 ms each, 100 ms together; the limit of 90 leaves room for
  // timers that fire a little early.
  await (await post()).text()
  expect(performance.now() - start).toBeGreaterThan(90)
})

test.each(['/v1/chat/completions', '/v1/responses', '/v1/messages', '/v1beta/models/m:streamGenerateContent?alt=sse'])(
  '%s streams 4 MB no faster than the client reads',
  async (path) => {
    // Without a number the stall comes after the last piece, so `reached` tells that all pieces
    // have been written.
    const lastPiece = stall()
    let isWritten = false
    void lastPiece.reached.then(() => {
      isWritten = true
      // Without the release the stream would stay open, and reading it to the end would never
      // finish.
      lastPiece.release()
    })
    fake.answer({ parts: ['~'.repeat(4_000_000)], pace: { pieceSize: 40 }, fault: lastPiece })
    const response = await openStream(path)
    await sleep(100)
    // Nothing has been read for 100 ms, so a server that heeds backpressure must still be waiting.
    expect(isWritten).toBe(false)
    // 4,000,000 characters in pieces of 40 make 100,000: none is lost or merged while the writer
    // waits.
    expect((await text(response)).match(/"~{40}"/g)).toHaveLength(100_000)
  },
)

test('notices a client that hangs up while it is behind', async () => {
  fake.answer('~'.repeat(4_000_000))
  const response = await openStream()
  // The reply is far too large to be fully written to a client that reads nothing, so the server
  // is still busy when the connection goes.
  response.destroy()
  expect(await fake.requests[0]?.ended).toBe('client-hung-up')
})
