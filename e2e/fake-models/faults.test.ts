/*
 * Drives vendor clients against one fake server and checks what they make of refusals, broken or
 * cut replies and pauses. A test queues an answer with a fault, lets a client ask, then compares
 * what the client saw with how the server says the line ended. The server is shared, so it is
 * reset before each test; that is why `requests[0]` is the first request of the running test.
 */
import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import { type Fault, type Reply, silence, stall, startFakeModels } from './index'
import { ask, CASES, CLIENT_NAMES, CLIENTS, type ClientName, watch } from './vendor-clients'

const fake = await startFakeModels()
beforeEach(() => fake.reset())
afterAll(() => fake.close())

/**
 * Six characters cut by two give the pieces 'aa', 'bb' and 'cc', so the pieces a client shows tell
 * where the fault struck.
 */
const withFault = (fault: Fault): Reply => ({ parts: ['aabbcc'], pace: { pieceSize: 2 }, fault })

describe.each(CASES)('$client, streamed: $streamed', ({ client, streamed }) => {
  // The columns are the fault, the status the client reports and whether it counts the error as
  // worth a retry. Gemini turns a refused key into 400.
  test.each<[Fault, number, boolean]>([
    [{ kind: 'refused-key' }, client === 'gemini' ? 400 : 401, false],
    [{ kind: 'rate-limit' }, 429, true],
    [{ kind: 'server-error', status: 503 }, 503, true],
    [{ kind: 'bad-request', status: 413 }, 413, false],
  ])('reads the error body of %j', async (fault, statusCode, isRetryable) => {
    // The fresh object is the target, so the shared row stays unchanged and its own fields would
    // win.
    fake.answer({ fault: Object.assign({ message: 'No.' }, fault) })
    await expect(ask(CLIENTS[client](fake), streamed)).rejects.toMatchObject({
      message: 'No.',
      statusCode,
      isRetryable,
    })
  })

  test('a wrong key is refused and leaves the queue alone', async () => {
    fake.requireKey('right')
    fake.answer('Welcome')
    await expect(ask(CLIENTS[client](fake, 'wrong'), streamed)).rejects.toThrow('The API key is not valid.')
    // The refused request took no answer, so 'Welcome' is still queued for this one.
    expect((await ask(CLIENTS[client](fake, 'right'), streamed)).text).toBe('Welcome')
  })
})

test.each<[ClientName, string]>([
  ['chat', 'invalid_api_key'],
  ['anthropic', 'authentication_error'],
  ['gemini', 'API_KEY_INVALID'],
])('%s names a refused key %s', async (client, word) => {
  fake.answer({ fault: { kind: 'refused-key' } })
  await expect(ask(CLIENTS[client](fake), false)).rejects.toMatchObject({ responseBody: expect.stringContaining(word) })
})

test('a rate limit tells the client when to try again', async () => {
  // Set as the default rather than queued, so it holds for however many requests the client makes.
  // Zero also shows that a falsy delay is still sent.
  fake.answerByDefault({ fault: { kind: 'rate-limit', retryAfterSeconds: 0 } })
  await expect(ask(CLIENTS.chat(fake), false)).rejects.toMatchObject({ responseHeaders: { 'retry-after': '0' } })
})

describe.each(CLIENT_NAMES)('a stream to %s', (client) => {
  // Errors of the stream are collected in `seen.errors`; waiting for `done` does not throw them.
  async function suffer(fault: Fault) {
    fake.answer(withFault(fault))
    const stream = watch(CLIENTS[client](fake))
    await stream.done
    return stream
  }

  async function stallAfterOnePiece(abortSignal?: AbortSignal) {
    const pause = stall(1)
    fake.answer(withFault(pause))
    const stream = watch(CLIENTS[client](fake), { abortSignal })
    // `reached` would say only that the server has written the piece. Polling waits until the
    // client has shown it, so a cut made afterwards cannot take it away.
    await expect.poll(() => stream.seen.pieces, { interval: 5, timeout: 10_000 }).toEqual(['aa'])
    expect(fake.requests[0]?.ending).toBeUndefined()
    return { ...stream, pause }
  }

  test('stalls until it is released', async () => {
    const { pause, seen, done } = await stallAfterOnePiece()
    pause.release()
    await done
    expect(seen).toEqual({ pieces: ['aa', 'bb', 'cc'], errors: [] })
  })

  test('stalls until the client hangs up', async () => {
    const stop = new AbortController()
    await stallAfterOnePiece(stop.signal)
    stop.abort()
    // Awaited because the server learns of the abort only when the connection closes.
    expect(await fake.requests[0]?.ended).toBe('client-hung-up')
  })

  test('stalls and then breaks off', async () => {
    const { pause, seen, done } = await stallAfterOnePiece()
    pause.breakOff()
    await done
    expect(seen).toEqual({ pieces: ['aa'], errors: [expect.any(Error)] })
  })

  test('breaks off', async () => {
    const { seen } = await suffer({ kind: 'break-off', afterPieces: 2 })
    expect(seen.errors).toEqual([expect.any(Error)])
    // The cut may overtake pieces on their way, so the test does not fix how many of the first two
    // are shown, only that the third is not.
    expect(seen.pieces).not.toContain('cc')
    // Needs no wait: the line settles its ending before it destroys the socket, so it is set by
    // the time the client sees the error.
    expect(fake.requests[0]?.ending).toBe('cut-off')
  })

  test('ends before the reply is finished', async () => {
    // Without `afterPieces` the fault strikes after the last piece but before the finishing
    // events: the text is whole and only the finish reason is lost.
    const { seen, result } = await suffer({ kind: 'early-end' })
    expect(seen.pieces).toEqual(['aa', 'bb', 'cc'])
    expect(await result.finishReason).not.toBe('stop')
  })

  test('has an event that is not JSON', async () => {
    // The broken event is an extra one between 'aa' and 'bb'. It replaces no piece, so all three
    // still arrive.
    const { seen } = await suffer({ kind: 'broken-json', afterPieces: 1 })
    expect(seen).toMatchObject({ pieces: ['aa', 'bb', 'cc'], errors: [{ name: 'AI_JSONParseError' }] })
  })

  test('has an error event', async () => {
    const { seen } = await suffer({ kind: 'error-event', afterPieces: 2, message: 'Overloaded' })
    expect(seen.pieces).toEqual(['aa', 'bb'])
    expect(seen.errors[0]).toMatchObject({ message: 'Overloaded' })
  })
})

// The last column is the server's view: half a body that ends cleanly still counts as 'answered',
// and only a cut connection is 'cut-off'.
test.each<[Fault, object, string]>([
  [{ kind: 'break-off' }, { name: 'AI_APICallError' }, 'cut-off'],
  [{ kind: 'early-end' }, { message: 'Invalid JSON response' }, 'answered'],
  [{ kind: 'broken-json' }, { message: 'Invalid JSON response' }, 'answered'],
  [{ kind: 'error-event', message: 'Overloaded' }, { message: 'Overloaded', statusCode: 500 }, 'answered'],
])('a whole reply suffers %j too', async (fault, error, ending) => {
  fake.answer(withFault(fault))
  await expect(ask(CLIENTS.chat(fake), false)).rejects.toMatchObject(error)
  expect(await fake.requests[0]?.ended).toBe(ending)
})

test.each([
  { pause: silence(), stream: true },
  { pause: stall(1), stream: false },
])('$pause.kind holds back even the headers (stream: $stream)', async ({ pause, stream }) => {
  fake.answer(withFault(pause), 'Overtakes')
  // The promise of a plain fetch resolves on the headers alone, which shows whether they were held
  // back.
  const post = () => fetch(`${fake.urls.openai}/chat/completions`, { method: 'POST', body: JSON.stringify({ stream }) })
  const held = post()
  // Makes sure that the first request has taken the paused reply before the second is sent;
  // otherwise the two could swap answers.
  await pause.reached
  // Had the headers gone out, `held` could win the race with a Response instead of the text.
  expect(await Promise.race([held, post().then((response) => response.text())])).toContain('Overtakes')
  pause.release()
  expect(await (await held).text()).toContain('cc')
})
