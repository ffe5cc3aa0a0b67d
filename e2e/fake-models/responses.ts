/*
 * Turns a filled-in reply into the wire form of OpenAI's Responses API, as one JSON object or as a
 * stream of typed events. Both forms share their helpers: the stream opens with the bare response
 * from `begun`, walks the parts in order, and closes with the same object that the unstreamed form
 * would send. Nothing is kept between calls; ids come from the reply's serial and the part's
 * index, which is why the events of one item agree with each other and with the final response.
 */
import { pieces } from './pieces'
import { CREATED, type Frame, type Protocol } from './protocol'
import type { RecordedRequest } from './recorded-request'
import type { Finish, FullPart, FullReply } from './reply'

type StreamEvent = { type: string; [field: string]: unknown }

/**
 * A finish with a reason here makes the response `incomplete`. `satisfies` turns a new `Finish`
 * without an entry into a type error.
 */
const INCOMPLETE_REASONS = {
  stop: undefined,
  'tool-calls': undefined,
  length: 'max_output_tokens',
  'content-filter': 'content_filter',
} satisfies Record<Finish, string | undefined>

const ID_PREFIXES = {
  text: 'msg',
  reasoning: 'rs',
  'tool-call': 'fc',
  image: 'ig',
} satisfies Record<FullPart['kind'], string>

export const responses: Protocol = {
  isStreamed: ({ body }) => body.stream === true,
  // Reasoning has a place for its signature, `encrypted_content`, but the items built below would
  // drop one on a tool call.
  cannotCarry: (part) => (part.kind === 'tool-call' && part.signature ? 'a signature on a tool call' : undefined),
  whole,
  // Iterator `map` hands `frame` a running count from 0 as second argument, which becomes the
  // sequence number. It is lazy: an event is built when its frame is pulled.
  stream: (reply, request) => events(reply, request).map(frame),
  errorFrame: ({ message }, position) => frame({ type: 'error', code: 'server_error', message, param: null }, position),
}

function frame(event: StreamEvent, sequence_number: number): Frame {
  const isImage = event.type === 'response.image_generation_call.completed'
  // An image has no deltas, so its completed event counts as its one piece.
  return { event: event.type, data: { ...event, sequence_number }, piece: 'delta' in event || isImage }
}

function whole(reply: FullReply, request: RecordedRequest) {
  const { input, output, cached, reasoning } = reply.usage
  const reason = INCOMPLETE_REASONS[reply.finish]
  // The spread must come first, since the later fields replace the in-progress ones. A finish of
  // `length` gives `incomplete` with the reason `max_output_tokens`. The total leaves out cached
  // and reasoning tokens because input and output already include them: 10 in, 4 of them cached,
  // and 5 out make 15.
  return {
    ...begun(reply, request),
    status: reason ? 'incomplete' : 'completed',
    incomplete_details: reason ? { reason } : null,
    output: reply.parts.map((part, index) => doneItem(part, itemId(reply, part, index))),
    usage: {
      input_tokens: input,
      input_tokens_details: { cached_tokens: cached },
      output_tokens: output,
      output_tokens_details: { reasoning_tokens: reasoning },
      total_tokens: input + output,
    },
  }
}

function begun(reply: FullReply, { body }: RecordedRequest) {
  const names = { id: `resp_${reply.serial}`, object: 'response', created_at: CREATED, model: body.model }
  return { ...names, status: 'in_progress', error: null, incomplete_details: null, output: [], usage: null }
}

function* events(reply: FullReply, request: RecordedRequest): Generator<StreamEvent> {
  yield { type: 'response.created', response: begun(reply, request) }
  yield { type: 'response.in_progress', response: begun(reply, request) }
  for (const [output_index, part] of reply.parts.entries()) {
    const item_id = itemId(reply, part, output_index)
    yield { type: 'response.output_item.added', output_index, item: addedItem(part, item_id) }
    for (const event of itemEvents(part, reply.pieceSize)) yield { ...event, item_id, output_index }
    yield { type: 'response.output_item.done', output_index, item: doneItem(part, item_id) }
  }
  const response = whole(reply, request)
  // The last event's name follows the status: `response.completed` or `response.incomplete`.
  yield { type: `response.${response.status}`, response }
}

function* itemEvents(part: FullPart, size: number): Generator<StreamEvent> {
  switch (part.kind) {
    case 'text':
      return yield* textEvents(part.text, size)
    case 'reasoning':
      return yield* summaryEvents(part.text, size)
    case 'tool-call':
      for (const delta of pieces(part.json, size)) yield { type: 'response.function_call_arguments.delta', delta }
      return yield { type: 'response.function_call_arguments.done', arguments: part.json }
    case 'image':
      yield { type: 'response.image_generation_call.in_progress' }
      return yield { type: 'response.image_generation_call.completed' }
  }
}

function* textEvents(text: string, size: number): Generator<StreamEvent> {
  yield { type: 'response.content_part.added', content_index: 0, part: outputText('') }
  for (const delta of pieces(text, size)) yield { type: 'response.output_text.delta', content_index: 0, delta }
  yield { type: 'response.output_text.done', content_index: 0, text }
  yield { type: 'response.content_part.done', content_index: 0, part: outputText(text) }
}

function* summaryEvents(text: string, size: number): Generator<StreamEvent> {
  // Reasoning without text sends no summary events, but `events` still adds and finishes its item,
  // so a signature alone gets through.
  if (!text) return
  const at = { summary_index: 0 }
  yield { type: 'response.reasoning_summary_part.added', ...at, part: summaryText('') }
  for (const delta of pieces(text, size)) yield { type: 'response.reasoning_summary_text.delta', ...at, delta }
  yield { type: 'response.reasoning_summary_text.done', ...at, text }
  yield { type: 'response.reasoning_summary_part.done', ...at, part: summaryText(text) }
}

function addedItem(part: FullPart, id: string): object {
  const status = 'in_progress'
  switch (part.kind) {
    case 'text':
      return { id, type: 'message', status, role: 'assistant', content: [] }
    case 'reasoning':
      return { id, type: 'reasoning', summary: [] }
    case 'tool-call':
      return { id, type: 'function_call', status, call_id: part.id, name: part.name, arguments: '' }
    case 'image':
      return { id, type: 'image_generation_call', status }
  }
}

/**
 * Builds on the added item, so id, type and names cannot differ between the two events.
 */
function doneItem(part: FullPart, id: string): object {
  const item = { ...addedItem(part, id), status: 'completed' }
  switch (part.kind) {
    case 'text':
      return { ...item, content: [outputText(part.text)] }
    case 'reasoning':
      return { ...item, summary: part.text ? [summaryText(part.text)] : [], encrypted_content: part.signature }
    case 'tool-call':
      return { ...item, arguments: part.json }
    case 'image':
      // `image/png` becomes `png`.
      return { ...item, result: part.base64, output_format: part.mediaType.replace('image/', '') }
  }
}

/**
 * A text part at index 0 of serial 3 gets `msg_3_0`. A tool call's `call_id` is a separate value,
 * taken from the part.
 */
function itemId(reply: FullReply, part: FullPart, index: number): string {
  return `${ID_PREFIXES[part.kind]}_${reply.serial}_${index}`
}

function outputText(text: string) {
  return { type: 'output_text', text, annotations: [] }
}

function summaryText(text: string) {
  return { type: 'summary_text', text }
}
