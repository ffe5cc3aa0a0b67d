import type { Fault } from './faults'
import type { RecordedRequest } from './recorded-request'
import { ScriptError } from './script-error'

export type TextPart = { kind: 'text'; text: string }
export type ReasoningPart = { kind: 'reasoning'; text: string; signature?: string }
/** An `input` that is a string goes out as it stands, so it can be broken JSON. */
export type ToolCallPart = { kind: 'tool-call'; name: string; input: object | string; id?: string; signature?: string }
export type ImagePart = { kind: 'image'; base64: string; mediaType: string }
export type Part = TextPart | ReasoningPart | ToolCallPart | ImagePart

/** In tokens. `input` includes `cached`, and `output` includes `reasoning`, however the vendor splits them. */
export type Usage = { input: number; output: number; cached?: number; reasoning?: number }

export type Finish = 'stop' | 'length' | 'tool-calls' | 'content-filter'

export type Reply = {
  /** A string is short for a text part. */
  parts?: readonly (Part | string)[]
  /** By default 10 in and 5 out. */
  usage?: Usage
  /** By default `tool-calls` if there is one, else `stop`. */
  finish?: Finish
  /** `pieceSize` is in UTF-16 units (16). `delayMs` (0) passes before each piece, or once before a whole reply. */
  pace?: { pieceSize?: number; delayMs?: number }
  fault?: Fault
}

export type Answer = Reply | string | ((request: RecordedRequest) => Reply | string | Promise<Reply | string>)

/** One pixel, in base64. */
export const TINY_PNG =
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8DwHwAFBQIAX8jx0gAAAABJRU5ErkJggg=='

export function reasoning(text: string, signature?: string): ReasoningPart {
  return { kind: 'reasoning', text, signature }
}

export function toolCall(
  name: string,
  input: ToolCallPart['input'] = {},
  more?: Pick<ToolCallPart, 'id' | 'signature'>,
): ToolCallPart {
  return { kind: 'tool-call', name, input, ...more }
}

export function image(base64 = TINY_PNG, mediaType = 'image/png'): ImagePart {
  return { kind: 'image', base64, mediaType }
}

export type FullToolCall = ToolCallPart & { id: string; json: string }
export type FullPart = TextPart | ReasoningPart | FullToolCall | ImagePart

/** A reply with every default filled in. */
export type FullReply = {
  /** Differs for each request to one server; the protocols make their ids from it. */
  serial: number
  parts: readonly FullPart[]
  usage: Required<Usage>
  finish: Finish
  pieceSize: number
  delayMs: number
  fault?: Fault
}

export function fillReply(given: Reply | string, serial: number): FullReply {
  const reply: Reply = typeof given === 'string' ? { parts: [given] } : given
  const parts = (reply.parts ?? []).map((part, index) => fillPart(part, `call_${serial}_${index}`))
  const { pieceSize = 16, delayMs = 0 } = reply.pace ?? {}
  if (!Number.isInteger(pieceSize) || pieceSize < 1) throw new ScriptError(`${pieceSize} is no piece size`)
  const { input, output, cached = 0, reasoning = 0 } = reply.usage ?? { input: 10, output: 5 }
  const finish = reply.finish ?? (parts.some((part) => part.kind === 'tool-call') ? 'tool-calls' : 'stop')
  return { serial, parts, usage: { input, output, cached, reasoning }, finish, pieceSize, delayMs, fault: reply.fault }
}

function fillPart(part: Part | string, callId: string): FullPart {
  if (typeof part === 'string') return { kind: 'text', text: part }
  if (part.kind !== 'tool-call') return part
  const json = typeof part.input === 'string' ? part.input : JSON.stringify(part.input)
  return { ...part, id: part.id ?? callId, json }
}
