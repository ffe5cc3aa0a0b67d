import type { IncomingHttpHeaders } from 'node:http'

export type ProtocolName =
  | 'chat-completions'
  | 'responses'
  | 'anthropic'
  | 'gemini'
  | 'images'
  | 'openai-models'
  | 'anthropic-models'
  | 'gemini-models'
  | 'unknown'

/** `answered` is any response sent to its end, also an error. `cut-off` is the server's doing: a fault, reset or close. */
export type Ending = 'answered' | 'client-hung-up' | 'cut-off'

export type RecordedRequest = {
  readonly protocol: ProtocolName
  readonly method: string
  readonly path: string
  readonly query: Readonly<Record<string, string>>
  readonly headers: IncomingHttpHeaders
  /** Empty where the request had no JSON object. */
  readonly body: Readonly<Record<string, unknown>>
  /** Undefined while the response is open. */
  readonly ending: Ending | undefined
  readonly ended: Promise<Ending>
}
