// The real vendor clients, for this folder's own tests.
import { createAnthropic } from '@ai-sdk/anthropic'
import { createGoogleGenerativeAI } from '@ai-sdk/google'
import { createOpenAI } from '@ai-sdk/openai'
import { createOpenAICompatible } from '@ai-sdk/openai-compatible'
import { generateText, jsonSchema, type LanguageModel, type ModelMessage, streamText, tool } from 'ai'
import type { FakeModels } from './fake-models'

// The AI SDK reads this global and then keeps its warnings out of the test output.
Object.assign(globalThis, { AI_SDK_LOG_WARNINGS: false })

const MODEL = 'fake-model'

export const CLIENTS = {
  // `includeUsage` makes the client ask for token counts in a stream, which this protocol
  // otherwise leaves out.
  compatible: ({ urls }, apiKey = 'key') =>
    createOpenAICompatible({ name: 'fake', baseURL: urls.openai, apiKey, includeUsage: true })(MODEL),
  chat: ({ urls }, apiKey = 'key') => createOpenAI({ baseURL: urls.openai, apiKey }).chat(MODEL),
  responses: ({ urls }, apiKey = 'key') => createOpenAI({ baseURL: urls.openai, apiKey }).responses(MODEL),
  anthropic: ({ urls }, apiKey = 'key') => createAnthropic({ baseURL: urls.anthropic, apiKey })(MODEL),
  gemini: ({ urls }, apiKey = 'key') => createGoogleGenerativeAI({ baseURL: urls.gemini, apiKey })(MODEL),
} satisfies Record<string, (fake: FakeModels, apiKey?: string) => LanguageModel>

export type ClientName = keyof typeof CLIENTS
export const CLIENT_NAMES = Object.keys(CLIENTS) as ClientName[]
/**
 * Each client appears twice, streamed first: five clients make ten cases.
 */
export const CASES = CLIENT_NAMES.flatMap((client) => [true, false].map((streamed) => ({ client, streamed })))

type CallOptions = { prompt?: string | ModelMessage[]; abortSignal?: AbortSignal; maxRetries?: number }

/**
 * The tool has no `execute`, so a call to it is handed back to the test and no second request
 * follows.
 */
const tools = {
  weather: tool({ inputSchema: jsonSchema({ type: 'object', properties: { city: { type: 'string' } } }) }),
}

/**
 * The options come last and so replace the defaults. Retries are off, so that a failure shows
 * after one request; a test of retrying passes its own `maxRetries`.
 */
function settings(model: LanguageModel, options?: CallOptions) {
  return { model, tools, prompt: 'Hi', maxRetries: 0, ...options }
}

/** Starts a stream. `seen` grows as it is read; `done` settles at its end, however it ends. */
export function watch(model: LanguageModel, options?: CallOptions) {
  // Without this handler the SDK would log stream errors to the console. They still arrive as
  // `error` parts and are collected below.
  const result = streamText({ ...settings(model, options), onError: () => {} })
  const seen = { pieces: [] as string[], errors: [] as unknown[] }
  const read = async () => {
    for await (const part of result.fullStream) {
      if (part.type === 'text-delta' && part.text) seen.pieces.push(part.text)
      if (part.type === 'error') seen.errors.push(part.error)
    }
  }
  // A throw while reading joins the errors that came as parts, so `done` does not reject and
  // `seen` holds both kinds.
  return { result, seen, done: read().catch((error) => void seen.errors.push(error)) }
}

/** The finished step; a stream's first error is thrown. */
export async function ask(model: LanguageModel, streamed: boolean, options?: CallOptions) {
  if (!streamed) return (await generateText(settings(model, options))).finalStep
  const { result, seen, done } = watch(model, options)
  await done
  // Checked before `finalStep` is asked for, so the caller gets the stream's own error, as
  // `generateText` would throw it.
  if (seen.errors.length > 0) throw seen.errors[0]
  return result.finalStep
}
