export interface HttpRequestInit extends RequestInit {
  /**
   * Lets a GET or HEAD follow a redirect to another origin, as downloads need. The request's headers stay behind,
   * since they may hold a key.
   */
  followToOtherOrigins?: boolean
}

export interface HttpPort {
  /**
   * Shaped like `fetch`: the answer streams, may stay silent for any time, and ends on abort with the signal's reason;
   * a request that gets no answer fails with a `TypeError`. No cookies go either way, and redirects are followed
   * only within the origin that was asked for.
   */
  request(input: string | URL | Request, init?: HttpRequestInit): Promise<Response>
}

export class RedirectRefusedError extends Error {
  override name = 'RedirectRefusedError'
  /** The origin alone: the rest of an address may hold a secret. */
  readonly target: string

  constructor(target: string) {
    super(`The server redirected the request to ${target}, which was refused`)
    this.target = target
  }
}

export interface Exchange {
  url: string
  method: string
  headers: Headers
  body: BodyInit | null
  signal: AbortSignal | null
}

/** What a platform provides: one request and its answer, which may be a redirect. */
export type Transport = (exchange: Exchange) => Promise<Response>
