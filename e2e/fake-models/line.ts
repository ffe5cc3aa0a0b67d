import { once } from 'node:events'
import type { OutgoingHttpHeaders, ServerResponse } from 'node:http'
import { setImmediate as nextTurn, setTimeout as sleep } from 'node:timers/promises'
import type { Hold } from './faults'
import type { Ending } from './recorded-request'

/** The way back to one client. Once it has ended, whatever writes to it or waits on it throws. */
export class Line {
  readonly #response: ServerResponse
  readonly #over = new AbortController()
  readonly #ended = Promise.withResolvers<Ending>()
  #ending?: Ending

  constructor(response: ServerResponse) {
    this.#response = response
    response.once('finish', () => this.#settle('answered'))
    response.once('close', () => this.#settle('client-hung-up'))
  }

  get ending(): Ending | undefined {
    return this.#ending
  }

  get ended(): Promise<Ending> {
    return this.#ended.promise
  }

  get hasBegun(): boolean {
    return this.#response.headersSent
  }

  begin(status: number, headers: OutgoingHttpHeaders): void {
    this.#over.signal.throwIfAborted()
    this.#response.writeHead(status, headers).flushHeaders()
  }

  /** Waits while the client is behind. */
  async write(text: string): Promise<void> {
    const { signal } = this.#over
    signal.throwIfAborted()
    if (!this.#response.write(text)) await once(this.#response, 'drain', { signal })
  }

  async wait(ms: number): Promise<void> {
    if (ms > 0) await sleep(ms, undefined, { signal: this.#over.signal })
  }

  async hold(hold: Hold): Promise<void> {
    hold.reach()
    if ((await Promise.race([hold.lifted, this.ended])) === 'break-off') await this.breakOff()
    this.#over.signal.throwIfAborted()
  }

  end(): void {
    if (!this.#ending) this.#response.end()
  }

  /** Cuts the connection behind what was written. */
  async breakOff(): Promise<void> {
    await nextTurn() // Node gathers the writes of one turn before it hands them to the socket.
    this.#settle('cut-off')
    this.#response.socket?.destroySoon()
  }

  /** Cuts the connection now, even if the client has stopped reading. */
  drop(): void {
    this.#settle('cut-off')
    this.#response.destroy()
  }

  #settle(ending: Ending): void {
    if (this.#ending) return
    this.#ending = ending
    this.#ended.resolve(ending)
    this.#over.abort()
  }
}
