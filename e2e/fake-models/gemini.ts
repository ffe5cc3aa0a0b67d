/*
 * Writes replies, errors and model lists in the shape of the Gemini API. A whole reply and the
 * closing event of a stream come from the same function, so both carry the finish reason and the
 * usage; the events before it hold one piece of one part each.
 */
import type { Failure } from './faults'
import { pieces } from './pieces'
import type { Frame, Protocol, Vendor } from './protocol'
import type { RecordedRequest } from './recorded-request'
import type { Finish, FullPart, FullReply } from './reply'
import { ScriptError } from './script-error'

/**
 * Tool calls have no finish reason of their own here, so the client must tell them by the parts.
 */
const FINISH_REASONS = {
  stop: 'STOP',
  length: 'MAX_TOKENS',
  'tool-calls': 'STOP',
  'content-filter': 'SAFETY',
} satisfies Record<Finish, string>

const STATUS_NAMES = new Map([
  [403, 'PERMISSION_DENIED'],
  [404, 'NOT_FOUND'],
  [429, 'RESOURCE_EXHAUSTED'],
  [503, 'UNAVAILABLE'],
  [504, 'DEADLINE_EXCEEDED'],
])

const INVALID_KEY = {
  '@type': 'type.googleapis.com/google.rpc.ErrorInfo',
  reason: 'API_KEY_INVALID',
  domain: 'googleapis.com',
}

export const gemini: Vendor = {
  // The header wins over the query parameter, as in `/v1beta/models?key=k`.
  keyOf: ({ headers, query }) => headers['x-goog-api-key'] ?? query.key,
  error,
  modelList: (models) => ({
    models: models.map(({ id, name, contextWindow, maxOutput }) => ({
      name: `models/${id}`,
      displayName: name ?? id,
      inputTokenLimit: contextWindow,
      outputTokenLimit: maxOutput,
      supportedGenerationMethods: ['generateContent', 'countTokens'],
    })),
  }),
}

export const geminiContent: Protocol = {
  isStreamed,
  cannotCarry: (part) => (part.kind === 'tool-call' && typeof part.input === 'string' ? 'raw tool input' : undefined),
  whole: (reply, request) => last(reply.parts.map(wirePart), reply, request),
  stream,
  // Only the body fits into an event, but its `code` still names the status.
  errorFrame: (failure) => ({ data: error(failure).body }),
}

function isStreamed({ path, query }: RecordedRequest): boolean {
  const streamed = path.endsWith(':streamGenerateContent')
  // Gemini itself sends a JSON array without `alt=sse`. `stream` yields only events, so such a
  // request fails with a clear message instead.
  if (streamed && query.alt !== 'sse') throw new ScriptError('Gemini streams only with ?alt=sse here')
  return streamed
}

function* stream(reply: FullReply, request: RecordedRequest): Generator<Frame> {
  const base = envelope(reply, request)
  for (const part of reply.parts) {
    for (const piece of split(part, reply.pieceSize)) {
      yield { data: { candidates: [candidate([wirePart(piece)])], ...base }, piece: true }
    }
  }
  // Not marked as a piece, so a fault that strikes after the last piece comes before this event
  // and withholds the finish reason and the usage.
  yield { data: last([{ text: '' }], reply, request) }
}

/** Tool calls and images come in one piece. A signature rides on the last piece of its reasoning. */
function* split(part: FullPart, size: number): Generator<FullPart> {
  // `pieces` yields nothing for an empty text, so without this case empty reasoning would lose its
  // signature.
  if (!('text' in part) || part.text === '') return yield part
  let left = part.text.length
  for (const text of pieces(part.text, size)) {
    left -= text.length
    // 'Hm, well.' cut by 2 leaves 7, 5, 3, 1 and 0 units, so only the fifth piece, '.', carries
    // the signature.
    yield left === 0 ? { ...part, text } : { kind: part.kind, text }
  }
}

function wirePart(part: FullPart): object {
  switch (part.kind) {
    case 'text':
      return { text: part.text }
    case 'reasoning':
      return { text: part.text, thought: true, thoughtSignature: part.signature }
    case 'tool-call':
      return { functionCall: { id: part.id, name: part.name, args: part.input }, thoughtSignature: part.signature }
    case 'image':
      return { inlineData: { mimeType: part.mediaType, data: part.base64 } }
  }
}

function last(parts: object[], reply: FullReply, request: RecordedRequest) {
  // `output` includes the reasoning, while Gemini counts the two apart: output 30 with reasoning
  // 12 gives 18 and 12. `cached` is already part of `input`, so the total adds only input and
  // output.
  const { input, output, cached, reasoning } = reply.usage
  return {
    candidates: [{ ...candidate(parts), finishReason: FINISH_REASONS[reply.finish] }],
    usageMetadata: {
      promptTokenCount: input,
      cachedContentTokenCount: cached,
      candidatesTokenCount: output - reasoning,
      thoughtsTokenCount: reasoning,
      totalTokenCount: input + output,
    },
    ...envelope(reply, request),
  }
}

function candidate(parts: object[]) {
  return { content: { role: 'model', parts }, index: 0 }
}

function envelope(reply: FullReply, { path }: RecordedRequest) {
  // The model is what stands between the last slash and the colon:
  // `/v1beta/models/m:generateContent` gives `m`. A path of another shape gives undefined.
  return { modelVersion: path.match(/([^/]+):\w+$/)?.[1], responseId: `response-${reply.serial}` }
}

function error({ status, message }: Failure) {
  // This vendor refuses a key with 400, not 401; only the details tell it from other bad requests.
  const [code, details] = status === 401 ? [400, [INVALID_KEY]] : [status, undefined]
  // Looks up the code after the change above, so a refused key becomes INVALID_ARGUMENT, as does
  // 413; 500 becomes INTERNAL.
  const name = STATUS_NAMES.get(code) ?? (code >= 500 ? 'INTERNAL' : 'INVALID_ARGUMENT')
  return { status: code, body: { error: { code, message, status: name, details } } }
}
