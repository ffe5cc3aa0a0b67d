import type { Failure } from './faults'
import type { RecordedRequest } from './recorded-request'
import type { FullPart, FullReply } from './reply'

/** One server-sent event. Those marked `piece` carry content: the pace and the faults count them. */
export type Frame = { event?: string; data: object | string; piece?: boolean }

export type ListedModel = { id: string; name?: string; contextWindow?: number; maxOutput?: number }

/** What all endpoints of a vendor share. */
export type Vendor = {
  keyOf(request: RecordedRequest): unknown
  error(failure: Failure): { status: number; body: object }
  modelList(models: readonly ListedModel[]): object
}

export type Protocol = {
  isStreamed(request: RecordedRequest): boolean
  /** Names what the protocol has no place for in this part, if anything. */
  cannotCarry(part: FullPart, streamed: boolean): string | undefined
  whole(reply: FullReply, request: RecordedRequest): object
  stream(reply: FullReply, request: RecordedRequest): Iterable<Frame>
  /** `position` is the number of events sent before this one. */
  errorFrame(failure: Failure, position: number): Frame
}

/** In seconds since 1970. Fixed, so that two runs send the same bytes. */
export const CREATED = 1_750_000_000
