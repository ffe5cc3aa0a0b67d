/** An HTTP error in place of the reply, in the vendor's own shape. */
export type Refusal = { message?: string } & (
  | { kind: 'refused-key' }
  | { kind: 'rate-limit'; retryAfterSeconds?: number }
  | { kind: 'server-error'; status?: number }
  | { kind: 'bad-request'; status?: number; code?: string }
)

/**
 * Strikes a stream after `afterPieces` pieces; by default after the last one, before the events that finish the reply.
 * A reply that is not streamed suffers the nearest thing, given in brackets.
 */
export type Mishap = { afterPieces?: number } & (
  | { kind: 'break-off' } // the connection is cut (halfway through the body)
  | { kind: 'early-end' } // the response ends cleanly, the reply does not (half the body)
  | { kind: 'broken-json' } // one event is not JSON, then the stream goes on (half the body)
  | { kind: 'error-event'; message?: string } // the vendor's error event ends the stream (status 500)
)

/** Holds a reply until the test lets go of it or the client hangs up. */
export type Pause = {
  /** Settles once the server has written all that comes before the pause. */
  readonly reached: Promise<void>
  readonly lifted: Promise<'release' | 'break-off'>
  release(): void
  /** Cuts the connection. Unlike the fault `break-off`, it lets the test wait until the client has shown the pieces. */
  breakOff(): void
}

export type Hold = Pause & { reach(): void } & ({ kind: 'silence' } | { kind: 'stall'; afterPieces?: number })

export type Fault = Refusal | Mishap | Hold

/** A stream that stops after some pieces (by default the last). A reply that is not streamed waits as a whole. */
export function stall(afterPieces?: number): Hold {
  return { ...pause(), kind: 'stall', afterPieces }
}

/** A server that takes the request and sends nothing, not even headers. */
export function silence(): Hold {
  return { ...pause(), kind: 'silence' }
}

function pause() {
  const reached = Promise.withResolvers<void>()
  const lifted = Promise.withResolvers<'release' | 'break-off'>()
  return {
    reached: reached.promise,
    lifted: lifted.promise,
    reach: () => reached.resolve(),
    release: () => lifted.resolve('release'),
    breakOff: () => lifted.resolve('break-off'),
  }
}

const REFUSALS = {
  'refused-key': { status: 401, message: 'The API key is not valid.' },
  'rate-limit': { status: 429, message: 'Rate limit reached.' },
  'server-error': { status: 500, message: 'The server had an error.' },
  'bad-request': { status: 400, message: 'The request is not valid.' },
} satisfies Record<Refusal['kind'], Failure>

/** What a vendor needs to write an error body. */
export type Failure = { status: number; message: string; code?: string }

export function isRefusal(fault: Fault): fault is Refusal {
  return Object.hasOwn(REFUSALS, fault.kind)
}

export function failureOf(refusal: Refusal): Failure {
  const usual = REFUSALS[refusal.kind]
  return {
    status: ('status' in refusal ? refusal.status : undefined) ?? usual.status,
    message: refusal.message ?? usual.message,
    code: 'code' in refusal ? refusal.code : undefined,
  }
}
