/*
 * Sends a scripted reply over a `Line`, whole or streamed, and brings in the fault that the script
 * asks for. `sendReply` decides: a refusal replaces the reply altogether, and any other fault goes
 * to `sendWhole` or `sendStream`, to strike on the way. Mistakes in the script are thrown as
 * `ScriptError` before the response begins, while a status can still be chosen.
 */
import type { OutgoingHttpHeaders } from 'node:http'
import { failureOf, type Hold, isRefusal, type Mishap, type Refusal } from './faults'
import type { Line } from './line'
import type { Frame, Protocol, Vendor } from './protocol'
import type { RecordedRequest } from './recorded-request'
import type { FullReply } from './reply'
import { ScriptError } from './script-error'

export type Exchange = { line: Line; request: RecordedRequest; vendor: Vendor }

const JSON_HEADERS = { 'content-type': 'application/json' }
const STREAM_HEADERS = { 'content-type': 'text/event-stream', 'cache-control': 'no-cache' }

export async function sendReply(exchange: Exchange, protocol: Protocol, reply: FullReply): Promise<void> {
  const { line, request } = exchange
  const { fault } = reply
  // A refusal sends none of the parts, so they are not checked against the protocol.
  if (fault && isRefusal(fault)) {
    await line.wait(reply.delayMs)
    return sendRefusal(exchange, fault)
  }
  const streamed = protocol.isStreamed(request)
  for (const part of reply.parts) {
    const lack = protocol.cannotCarry(part, streamed)
    if (lack) throw new ScriptError(`${request.protocol} cannot carry ${lack}`)
  }
  if (streamed) return sendStream(exchange, protocol, reply, fault)
  await line.wait(reply.delayMs)
  return sendWhole(exchange, protocol.whole(reply, request), fault)
}

export function sendRefusal({ line, vendor }: Exchange, refusal: Refusal): Promise<void> {
  const { status, body } = vendor.error(failureOf(refusal))
  const seconds = refusal.kind === 'rate-limit' ? refusal.retryAfterSeconds : undefined
  // 0 seconds still gives a header; only a missing number leaves it out.
  return sendText(line, status, JSON.stringify(body), seconds === undefined ? {} : { 'retry-after': `${seconds}` })
}

export async function sendWhole(exchange: Exchange, body: object, fault?: FullReply['fault']): Promise<void> {
  const { line } = exchange
  if (fault && isRefusal(fault)) return sendRefusal(exchange, fault)
  const json = JSON.stringify(body)
  // `slice` rounds down: of 101 characters, 50 remain. Half an object is never valid JSON.
  const half = json.slice(0, json.length / 2)
  switch (fault?.kind) {
    // A whole body has no events, so the error becomes the response itself.
    case 'error-event':
      return sendRefusal(exchange, { kind: 'server-error', message: fault.message })
    case 'broken-json':
    // The response ends properly, with status 200; the damage is in the JSON alone. A break-off
    // below sends the same half but cuts the connection.
    case 'early-end':
      return sendText(line, 200, half)
    case 'break-off':
      line.begin(200, JSON_HEADERS)
      await line.write(half)
      return line.breakOff()
    default:
      // What remains is `silence` or `stall`, and without a stream both hold back the entire
      // response.
      if (fault) await line.hold(fault)
      return sendText(line, 200, json)
  }
}

async function sendText(line: Line, status: number, json: string, headers?: OutgoingHttpHeaders): Promise<void> {
  line.begin(status, { ...JSON_HEADERS, ...headers })
  await line.write(json)
  line.end()
}

async function sendStream({ line, request }: Exchange, protocol: Protocol, reply: FullReply, fault?: Mishap | Hold) {
  // A generator runs once, so counting the frames and sending them take one each.
  const frames = () => protocol.stream(reply, request)
  // Worked out before `begin`, since a piece that doesn't exist throws.
  const strikesAt = fault && fault.kind !== 'silence' ? positionAfter(frames(), fault.afterPieces) : undefined
  const toSend = frames()
  // Silence comes before even the headers; a stall comes after them.
  if (fault?.kind === 'silence') await line.hold(fault)
  line.begin(200, STREAM_HEADERS)
  let position = 0
  for (const frame of toSend) {
    // `position` is the number of reply frames sent so far, so the fault strikes between two
    // frames.
    if (fault && position === strikesAt && (await strike(line, protocol, fault, position)) === 'over') break
    if (frame.piece) await line.wait(reply.delayMs)
    await line.write(encode(frame))
    position += 1
  }
  line.end()
}

/** The number of frames up to and including the given piece, or the last piece. */
function positionAfter(frames: Iterable<Frame>, piece: number | undefined): number {
  // Entry n is the position after piece n. The frames start, piece, piece, stop give [0, 2, 3]:
  // piece 1 is found at 2, no given piece means 3, and piece 3 throws. A reply without pieces is
  // struck before its first frame.
  const positions = [0]
  let position = 0
  for (const frame of frames) {
    position += 1
    if (frame.piece) positions.push(position)
  }
  const count = positions.length - 1
  const found = positions[piece ?? count]
  if (found === undefined) throw new ScriptError(`the fault waits for piece ${piece}, but the reply has ${count}`)
  return found
}

/**
 * Tells the caller whether to go on with the remaining frames.
 */
async function strike(line: Line, protocol: Protocol, fault: Mishap | Hold, position: number) {
  switch (fault.kind) {
    case 'silence':
    case 'stall':
      await line.hold(fault)
      return 'goes-on'
    case 'broken-json':
      // A string is sent as it is, so the client gets JSON that breaks off.
      await line.write(encode({ data: '{"broken": [' }))
      return 'goes-on'
    case 'error-event': {
      const failure = failureOf({ kind: 'server-error', message: fault.message })
      await line.write(encode(protocol.errorFrame(failure, position)))
      return 'over'
    }
    case 'break-off':
      await line.breakOff()
      return 'over'
    // The caller then ends the response normally, just without the closing frames.
    case 'early-end':
      return 'over'
  }
}

function encode({ event, data }: Frame): string {
  return `${event ? `event: ${event}\n` : ''}data: ${typeof data === 'string' ? data : JSON.stringify(data)}\n\n`
}
