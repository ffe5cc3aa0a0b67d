/*
 * Speaks the chat completions protocol for a scripted reply, as one object or as chunks that end
 * with `[DONE]`. Both forms share the envelope, the finish reasons and the shape of a tool call,
 * so a client that joins the chunks gets what the whole message says. Fields set to `undefined`
 * vanish when the sender turns the data into JSON.
 */
import { openAiError } from './openai'
import { pieces } from './pieces'
import { CREATED, type Frame, type Protocol } from './protocol'
import type { RecordedRequest } from './recorded-request'
import type { Finish, FullPart, FullReply, FullToolCall, ImagePart } from './reply'

const FINISH_REASONS = {
  stop: 'stop',
  length: 'length',
  'tool-calls': 'tool_calls',
  'content-filter': 'content_filter',
} satisfies Record<Finish, string>

/** With what compatible servers add: `reasoning_content`, `images` and a tool call's `extra_content`. */
export const chatCompletions: Protocol = {
  isStreamed: ({ body }) => body.stream === true,
  // Reasoning is a plain string here, with no place for a signature. A tool call has one, in
  // `extra_content`.
  cannotCarry: (part) => (part.kind === 'reasoning' && part.signature ? 'a signature on reasoning' : undefined),
  whole: (reply, request) => ({
    ...envelope('chat.completion', reply, request),
    choices: [{ index: 0, message: message(reply.parts), finish_reason: FINISH_REASONS[reply.finish] }],
    usage: usage(reply),
  }),
  stream,
  errorFrame: (failure) => ({ data: openAiError(failure) }),
}

function* stream(reply: FullReply, request: RecordedRequest): Generator<Frame> {
  const base = envelope('chat.completion.chunk', reply, request)
  // `finish_reason` stays `null` until the last chunk with a choice.
  const chunk = (delta: object, finish_reason: string | null = null) => ({
    ...base,
    choices: [{ index: 0, delta, finish_reason }],
  })
  yield { data: chunk({ role: 'assistant', content: '' }) }
  // Counts tool calls, not parts: in a reply of text, call, call, the calls get 0 and 1.
  let index = 0
  for (const part of reply.parts) {
    // The id and the name come once, with empty arguments; the pieces that follow carry just the
    // index and more of the arguments. This frame is no piece, so it is neither paced nor counted
    // by a fault.
    if (part.kind === 'tool-call') yield { data: chunk({ tool_calls: [{ index, ...call(part, '') }] }) }
    for (const delta of deltas(part, index, reply.pieceSize)) yield { data: chunk(delta), piece: true }
    // Only after the deltas, which still need the index of their own call.
    if (part.kind === 'tool-call') index += 1
  }
  yield { data: chunk({}, FINISH_REASONS[reply.finish]) }
  // The usage chunk has no choices, so a client that reads `choices[0]` unchecked stumbles here.
  // It is sent on request only.
  if (asksForUsage(request)) yield { data: { ...base, choices: [], usage: usage(reply) } }
  yield { data: '[DONE]' }
}

function deltas(part: FullPart, index: number, size: number): Iterable<object> {
  switch (part.kind) {
    case 'text':
      return pieces(part.text, size).map((content) => ({ content }))
    case 'reasoning':
      return pieces(part.text, size).map((reasoning_content) => ({ reasoning_content }))
    case 'tool-call':
      return pieces(part.json, size).map((json) => ({ tool_calls: [{ index, function: { arguments: json } }] }))
    case 'image':
      // An image is never cut: it makes one piece, whatever the piece size.
      return [{ images: [imageUrl(part)] }]
  }
}

function message(parts: readonly FullPart[]) {
  const joined = (kind: 'text' | 'reasoning') => parts.map((part) => (part.kind === kind ? part.text : '')).join('')
  const calls = parts.filter((part) => part.kind === 'tool-call').map((part) => call(part, part.json))
  const images = parts.filter((part) => part.kind === 'image').map(imageUrl)
  // Text parts are joined without a separator. Without any text, `content` is `null` beside tool
  // calls and an empty string otherwise.
  return {
    role: 'assistant',
    content: joined('text') || (calls.length > 0 ? null : ''),
    reasoning_content: joined('reasoning') || undefined,
    tool_calls: calls.length > 0 ? calls : undefined,
    images: images.length > 0 ? images : undefined,
  }
}

function call({ id, name, signature }: FullToolCall, json: string) {
  const extra_content = signature ? { google: { thought_signature: signature } } : undefined
  return { id, type: 'function', function: { name, arguments: json }, extra_content }
}

function imageUrl({ mediaType, base64 }: ImagePart) {
  return { type: 'image_url', image_url: { url: `data:${mediaType};base64,${base64}` } }
}

function envelope(object: string, reply: FullReply, { body }: RecordedRequest) {
  return { id: `chatcmpl-${reply.serial}`, object, created: CREATED, model: body.model }
}

function asksForUsage({ body }: RecordedRequest): boolean {
  // `stream_options` may be absent or `null`; just a literal `true` counts.
  return (body.stream_options as { include_usage?: unknown } | null | undefined)?.include_usage === true
}

/**
 * `prompt_tokens` includes the cached ones: 100 input tokens with 30 cached stay 100, with 30 in
 * the details.
 */
function usage({ usage }: FullReply) {
  return {
    prompt_tokens: usage.input,
    completion_tokens: usage.output,
    total_tokens: usage.input + usage.output,
    prompt_tokens_details: { cached_tokens: usage.cached },
    completion_tokens_details: { reasoning_tokens: usage.reasoning },
  }
}
