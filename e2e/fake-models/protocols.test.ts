/*
 * Sends scripted replies through the vendors' clients, and some plain requests, and checks that
 * text, reasoning, tool calls, images, signatures, usage and model lists survive the trip. Many
 * expectations are shared by all clients, streamed and whole, so a protocol that differs shows up
 * as a failing case. One server serves all tests and is reset before each, which empties its queue
 * and its records and lifts any required key.
 */
import { createOpenAI } from '@ai-sdk/openai'
import { generateImage, type ModelMessage } from 'ai'
import { afterAll, beforeEach, describe, expect, test } from 'vitest'
import { image, type Part, reasoning, startFakeModels, TINY_PNG, toolCall } from './index'
import { ask, CASES, CLIENT_NAMES, CLIENTS, type ClientName, watch } from './vendor-clients'

const fake = await startFakeModels()
beforeEach(() => fake.reset())
afterAll(() => fake.close())

/**
 * Goes round the clients where a test needs the raw text of a response. It sends no key, so it
 * works only while none is required.
 */
const post = (path: string, body: object) => fetch(fake.origin + path, { method: 'POST', body: JSON.stringify(body) })

describe.each(CASES)('$client, streamed: $streamed', ({ client, streamed }) => {
  const call = (prompt: string | ModelMessage[] = 'Hi') => ask(CLIENTS[client](fake), streamed, { prompt })

  test('carries reasoning, text, tool calls and usage', async () => {
    // Only the first call is given an id, so only that id is compared below.
    const calls = [toolCall('weather', { city: 'Köln' }, { id: 'first' }), toolCall('weather', { city: 'Oslo' })]
    fake.answer({
      parts: [reasoning('Two cities.'), 'Let me\n\n"look" 🌦️', ...calls],
      usage: { input: 100, cached: 60, output: 30, reasoning: 12 },
      pace: { pieceSize: 3 },
    })
    const step = await call()
    expect(step.text).toBe('Let me\n\n"look" 🌦️')
    // OpenAI's own Chat Completions client does not read reasoning.
    if (client !== 'chat') expect(step.reasoningText).toBe('Two cities.')
    expect(step.toolCalls).toMatchObject([
      { toolName: 'weather', input: { city: 'Köln' }, toolCallId: 'first' },
      { toolName: 'weather', input: { city: 'Oslo' } },
    ])
    // The reply sets no finish; the tool calls alone lead to this one. For Gemini the client works
    // it out, as the server sends STOP.
    expect(step.finishReason).toBe('tool-calls')
    // Input includes the cached tokens and output the reasoning: 100 - 60 leaves 40 uncached, and
    // 12 of the 30 are reasoning.
    expect(step.usage).toMatchObject({
      inputTokens: 100,
      outputTokens: 30,
      inputTokenDetails: { cacheReadTokens: 60, noCacheTokens: 40 },
      outputTokenDetails: { reasoningTokens: 12 },
    })
  })

  test.each(['stop', 'length', 'content-filter'] as const)('finishes with %s', async (finish) => {
    fake.answer({ parts: ['Well'], finish })
    expect(await call()).toMatchObject({ text: 'Well', finishReason: finish })
  })

  test('accepts and records a request with an image', async () => {
    fake.answer('A pixel')
    await call([{ role: 'user', content: [{ type: 'file', data: TINY_PNG, mediaType: 'image/png' }] }])
    // Two clients speak Chat Completions; the others share their name with their protocol.
    const protocol = client === 'chat' || client === 'compatible' ? 'chat-completions' : client
    expect(fake.requests).toMatchObject([{ protocol, method: 'POST' }])
    // Searched as text because the protocols put the image in different places of the body.
    expect(JSON.stringify(fake.requests[0]?.body)).toContain(TINY_PNG)
    // Awaited because the client may have its reply before the server has seen the response
    // finish.
    expect(await fake.requests[0]?.ended).toBe('answered')
  })
})

describe.each([true, false])('streamed: %s', (streamed) => {
  // The last column is where the client hands the signature back. The row with empty reasoning
  // checks that a signature arrives even with no text to ride on.
  test.each<[ClientName, Part, object]>([
    ['anthropic', reasoning('Hm, well.', 'sig'), { anthropic: { signature: 'sig' } }],
    ['responses', reasoning('Hm, well.', 'sig'), { openai: { reasoningEncryptedContent: 'sig' } }],
    ['responses', reasoning('', 'sig'), { openai: { reasoningEncryptedContent: 'sig' } }],
    ['gemini', reasoning('Hm, well.', 'sig'), { google: { thoughtSignature: 'sig' } }],
    ['gemini', toolCall('weather', {}, { signature: 'sig' }), { google: { thoughtSignature: 'sig' } }],
    ['compatible', toolCall('weather', {}, { signature: 'sig' }), { fake: { thoughtSignature: 'sig' } }],
  ])('%s carries a signature (%#)', async (client, part, providerMetadata) => {
    fake.answer({ parts: [part], pace: { pieceSize: 2 } })
    const { content } = await ask(CLIENTS[client](fake), streamed)
    // The array must match in length too, so the five pieces of 'Hm, well.' have to join into one
    // part with one signature.
    expect(content.filter(({ type }) => type === part.kind)).toMatchObject([{ providerMetadata }])
  })

  test('images arrive in each protocol that has them', async () => {
    // A default answer, because three requests follow and each needs the image.
    fake.answerByDefault({ parts: [image()] })
    const { files } = await ask(CLIENTS.gemini(fake), streamed)
    expect(files.map((file) => [file.mediaType, file.base64])).toEqual([['image/png', TINY_PNG]])
    const { toolResults } = await ask(CLIENTS.responses(fake), streamed)
    expect(toolResults).toMatchObject([{ output: { result: TINY_PNG } }])
    const chat = await post('/v1/chat/completions', { model: 'm', stream: streamed })
    // Compares the raw JSON, so the order of the keys matters here.
    expect(await chat.text()).toContain(
      `"images":[{"type":"image_url","image_url":{"url":"data:image/png;base64,${TINY_PNG}"}}]`,
    )
  })

  test('tool input can be broken JSON', async () => {
    fake.answer({ parts: [toolCall('weather', '{"city": ')] })
    // The client marks input it cannot parse as invalid instead of throwing.
    expect((await ask(CLIENTS.responses(fake), streamed)).toolCalls).toMatchObject([{ invalid: true }])
  })

  test.each<[ClientName, Part, string]>([
    ['anthropic', image(), 'anthropic cannot carry an image'],
    ['chat', reasoning('Hm', 'sig'), 'chat-completions cannot carry a signature on reasoning'],
    ['responses', toolCall('weather', {}, { signature: 's' }), 'responses cannot carry a signature on a tool call'],
    ['gemini', toolCall('weather', '{'), 'gemini cannot carry raw tool input'],
  ])('%s refuses a part it has no place for', async (client, part, message) => {
    // The bad part comes second on purpose. The server can send an HTTP error only before the
    // headers are out, so a streamed reply must be checked as a whole before 'Here' is sent.
    fake.answer({ parts: ['Here', part] })
    await expect(ask(CLIENTS[client](fake), streamed)).rejects.toMatchObject({
      message: `Fake models: ${message}`,
      isRetryable: false,
    })
  })
})

test.each(CLIENT_NAMES)('%s streams pieces that never split a character', async (client) => {
  fake.answer({ parts: ['a😀😀bcd'], pace: { pieceSize: 2 } })
  const { seen, done } = watch(CLIENTS[client](fake))
  await done
  // The first cut, after two units, would split an emoji, so that piece takes a third unit. The
  // next emoji fills its two units exactly, then come 'bc' and the leftover 'd'.
  expect(seen).toEqual({ pieces: ['a😀', '😀', 'bc', 'd'], errors: [] })
})

// JSON leaves out undefined, so the first row sends no options at all. The end marker is expected
// in all three cases.
test.each([
  [undefined, false],
  [{ include_usage: false }, false],
  [{ include_usage: true }, true],
])('a Chat Completions stream with the options %j has usage: %s', async (stream_options, hasUsage) => {
  fake.answer('Hi')
  const text = await (await post('/v1/chat/completions', { model: 'm', stream: true, stream_options })).text()
  expect(text.includes('"usage"')).toBe(hasUsage)
  expect(text.endsWith('data: [DONE]\n\n')).toBe(true)
})

test('generates images, and nothing else, at /images/generations', async () => {
  const model = createOpenAI({ baseURL: fake.urls.openai, apiKey: 'key' }).image('gpt-image-1')
  fake.answer({ parts: [image(), image('AAAA')] }, 'Words')
  // Both images must come from one request: a second one would take 'Words' and fail, as the next
  // call does.
  const { images } = await generateImage({ model, prompt: 'A dot', n: 2 })
  expect(images.map(({ base64 }) => base64)).toEqual([TINY_PNG, 'AAAA'])
  await expect(generateImage({ model, prompt: 'A dot' })).rejects.toThrow('images cannot carry a text part')
})

test.each<[string, string, Record<string, string>, object]>([
  ['OpenAI', '/v1/models', { authorization: 'Bearer k' }, { data: [{ id: 'a' }, { id: 'b', context_length: 9 }] }],
  [
    'Anthropic',
    '/v1/models?limit=990',
    { 'x-api-key': 'k', 'anthropic-version': '2023-06-01' },
    { data: [{ type: 'model', id: 'a' }, { display_name: 'B' }], has_more: false },
  ],
  ['Gemini', '/v1beta/models?key=k', {}, { models: [{ name: 'models/a' }, { displayName: 'B', inputTokenLimit: 9 }] }],
])('lists models as %s does', async (_vendor, path, headers, list) => {
  const get = () => fetch(fake.origin + path, { headers })
  fake.requireKey('k')
  // 'a' is the short form of an entry with an id alone; 'b' shows where each vendor puts the name
  // and the context window, if it lists them.
  fake.listModels(['a', { id: 'b', name: 'B', contextWindow: 9 }])
  expect(await (await get()).json()).toMatchObject(list)
  fake.listModels([], { kind: 'server-error', status: 503 })
  expect((await get()).status).toBe(503)
  // The 503 fault is still set, so getting the key message instead shows that the key is checked
  // first.
  fake.requireKey('other')
  expect(await (await get()).text()).toContain('The API key is not valid.')
})
