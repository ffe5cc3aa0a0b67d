/*
 * Decides from method, path and headers which protocol a request speaks, which vendor's
 * conventions apply and what is to be served. A POST is matched by the end of its path, a GET can
 * only ask for a model list, and the rest falls through to the unknown route.
 */
import type { IncomingHttpHeaders } from 'node:http'
import { anthropic, anthropicMessages } from './anthropic'
import { chatCompletions } from './chat-completions'
import { gemini, geminiContent } from './gemini'
import { imageGenerations } from './image-generations'
import { openAi } from './openai'
import type { Protocol, Vendor } from './protocol'
import type { ProtocolName } from './recorded-request'
import { responses } from './responses'

export type Route = { name: ProtocolName; vendor: Vendor; serves: Protocol | 'model-list' | 'nothing' }

// Only the end of a path counts: compatible vendors put the same endpoints under prefixes of their own.
const POSTS: readonly [RegExp, Route][] = [
  [/\/chat\/completions$/, { name: 'chat-completions', vendor: openAi, serves: chatCompletions }],
  [/\/responses$/, { name: 'responses', vendor: openAi, serves: responses }],
  [/\/images\/generations$/, { name: 'images', vendor: openAi, serves: imageGenerations }],
  [/\/messages$/, { name: 'anthropic', vendor: anthropic, serves: anthropicMessages }],
  [/\/models\/[^/]+:(streamG|g)enerateContent$/, { name: 'gemini', vendor: gemini, serves: geminiContent }],
]

const UNKNOWN: Route = { name: 'unknown', vendor: openAi, serves: 'nothing' }

export function routeOf(method: string, path: string, headers: IncomingHttpHeaders): Route {
  // `/any/prefix/v1/responses` still matches `responses`; a POST that fits no pattern is unknown.
  if (method === 'POST') return POSTS.find(([pattern]) => pattern.test(path))?.[1] ?? UNKNOWN
  if (method !== 'GET' || !path.endsWith('/models')) return UNKNOWN
  if (path.endsWith('/v1beta/models')) return { name: 'gemini-models', vendor: gemini, serves: 'model-list' }
  // OpenAI and Anthropic list models under the same path ending, so the version header that
  // Anthropic's clients send tells them apart.
  if (headers['anthropic-version']) return { name: 'anthropic-models', vendor: anthropic, serves: 'model-list' }
  return { name: 'openai-models', vendor: openAi, serves: 'model-list' }
}
