/*
 * Speaks the Messages protocol for a scripted reply, either as one JSON body or as a series of
 * named events. Both forms start from `begun` and take their content from `blocks`, so they tell
 * the same story. The sender asks `cannotCarry` about every part first, and only then calls
 * `whole` or `stream`. Errors share one body, whether they come as a response or as an event
 * within a stream.
 */
import type { Failure } from './faults'
import { pieces } from './pieces'
import { CREATED, type Frame, type Protocol, type Vendor } from './protocol'
import type { RecordedRequest } from './recorded-request'
import type { Finish, FullPart, FullReply, ImagePart, ReasoningPart } from './reply'

/**
 * Images are refused by `cannotCarry`, so the code that builds blocks need not handle them.
 */
type Block = Exclude<FullPart, ImagePart>

const STOP_REASONS = {
  stop: 'end_turn',
  length: 'max_tokens',
  'tool-calls': 'tool_use',
  'content-filter': 'refusal',
} satisfies Record<Finish, string>

/**
 * Statuses that are not listed get their type from their range, in `errorBody`.
 */
const ERROR_TYPES = new Map([
  [401, 'authentication_error'],
  [402, 'billing_error'],
  [403, 'permission_error'],
  [404, 'not_found_error'],
  [413, 'request_too_large'],
  [429, 'rate_limit_error'],
  [529, 'overloaded_error'],
])

export const anthropic: Vendor = {
  keyOf: ({ headers }) => headers['x-api-key'],
  error: (failure) => ({ status: failure.status, body: errorBody(failure) }),
  // An empty list gives `null` for both the first and the last id.
  modelList: (models) => ({
    data: models.map(({ id, name, contextWindow, maxOutput }) => ({
      type: 'model',
      id,
      display_name: name ?? id,
      created_at: new Date(CREATED * 1000).toISOString(),
      max_input_tokens: contextWindow,
      max_tokens: maxOutput,
    })),
    has_more: false,
    first_id: models[0]?.id ?? null,
    last_id: models.at(-1)?.id ?? null,
  }),
}

export const anthropicMessages: Protocol = {
  isStreamed: ({ body }) => body.stream === true,
  cannotCarry,
  // The order matters: the fields after the spread replace the empty content, the missing stop
  // reason and the zero output of `begun`.
  whole: (reply, request) => ({
    ...begun(reply, request),
    content: blocks(reply).map(wholeBlock),
    stop_reason: STOP_REASONS[reply.finish],
    usage: usage(reply),
  }),
  stream,
  errorFrame: (failure) => ({ event: 'error', data: errorBody(failure) }),
}

/**
 * Gives the words that complete "cannot carry …" in the error, or `undefined` when the part is
 * fine.
 */
function cannotCarry(part: FullPart, streamed: boolean): string | undefined {
  if (part.kind === 'image') return 'an image'
  if (part.kind !== 'tool-call') return undefined
  if (part.signature) return 'a signature on a tool call'
  // A string stands for raw input text. A stream can cut it into pieces as it is, but a whole
  // message puts the input in as a JSON value.
  return !streamed && typeof part.input === 'string' ? 'raw tool input unless it streams' : undefined
}

function* stream(reply: FullReply, request: RecordedRequest): Generator<Frame> {
  yield frame('message_start', { message: begun(reply, request) })
  yield frame('ping')
  // The index ties a block's start, deltas and stop together.
  for (const [index, block] of blocks(reply).entries()) {
    yield frame('content_block_start', { index, content_block: emptyBlock(block) })
    for (const delta of deltas(block, reply.pieceSize)) {
      // `piece` marks the frames that are paced and that a fault counts; the signature below is
      // neither.
      yield { ...frame('content_block_delta', { index, delta }), piece: true }
    }
    if (block.kind === 'reasoning') {
      yield frame('content_block_delta', { index, delta: { type: 'signature_delta', signature: signature(block) } })
    }
    yield frame('content_block_stop', { index })
  }
  const delta = { stop_reason: STOP_REASONS[reply.finish], stop_sequence: null }
  // The final numbers come here, since `message_start` was sent with an output of 0.
  yield frame('message_delta', { delta, usage: usage(reply) })
  yield frame('message_stop')
}

/**
 * An empty block to begin with and these deltas in order add up to what `wholeBlock` gives, apart
 * from the signature, which `stream` sends itself.
 */
function deltas(block: Block, size: number): Iterable<object> {
  switch (block.kind) {
    case 'text':
      return pieces(block.text, size).map((text) => ({ type: 'text_delta', text }))
    case 'reasoning':
      return pieces(block.text, size).map((thinking) => ({ type: 'thinking_delta', thinking }))
    case 'tool-call':
      return pieces(block.json, size).map((partial_json) => ({ type: 'input_json_delta', partial_json }))
  }
}

function emptyBlock(block: Block): object {
  if (block.kind === 'tool-call') return { type: 'tool_use', id: block.id, name: block.name, input: {} }
  return block.kind === 'text' ? { type: 'text', text: '' } : { type: 'thinking', thinking: '', signature: '' }
}

function wholeBlock(block: Block): object {
  switch (block.kind) {
    case 'text':
      return { type: 'text', text: block.text }
    case 'reasoning':
      return { type: 'thinking', thinking: block.text, signature: signature(block) }
    case 'tool-call':
      return { type: 'tool_use', id: block.id, name: block.name, input: block.input }
  }
}

/** This vendor signs all thinking. */
function signature(part: ReasoningPart): string {
  return part.signature ?? 'fake-signature'
}

/**
 * The filter drops nothing that gets this far; it narrows the type.
 */
function blocks(reply: FullReply): Block[] {
  return reply.parts.filter((part) => part.kind !== 'image')
}

function begun(reply: FullReply, { body }: RecordedRequest) {
  const names = { id: `msg_${reply.serial}`, type: 'message', role: 'assistant', model: body.model }
  // Nothing is written yet at the start of a message. `JSON.stringify` leaves out the `undefined`
  // details.
  const inputUsage = { ...usage(reply), output_tokens: 0, output_tokens_details: undefined }
  return { ...names, content: [], stop_reason: null, stop_sequence: null, usage: inputUsage }
}

/**
 * Cached tokens are not part of the input here: of 100 input tokens with 30 cached, 70 are
 * reported as input and 30 as read from the cache.
 */
function usage({ usage }: FullReply) {
  return {
    input_tokens: usage.input - usage.cached,
    cache_creation_input_tokens: 0,
    cache_read_input_tokens: usage.cached,
    output_tokens: usage.output,
    output_tokens_details: { thinking_tokens: usage.reasoning },
  }
}

/**
 * The type appears twice, as the name of the event and inside its data.
 */
function frame(type: string, fields?: object): Frame {
  return { event: type, data: { type, ...fields } }
}

function errorBody({ status, message }: Failure) {
  // The map goes first, so 529 is an overload, while 500 falls through to `api_error` and 400 to
  // `invalid_request_error`.
  const type = ERROR_TYPES.get(status) ?? (status >= 500 ? 'api_error' : 'invalid_request_error')
  return { type: 'error', error: { type, message } }
}
