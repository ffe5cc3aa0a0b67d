import { once } from 'node:events'
import { createServer, type IncomingMessage, type Server } from 'node:http'
import type { AddressInfo } from 'node:net'
import { json } from 'node:stream/consumers'
import { type Exchange, sendRefusal } from './delivery'
import type { Fault } from './faults'
import { Line } from './line'
import type { RecordedRequest } from './recorded-request'
import type { Answer } from './reply'
import { type Route, routeOf } from './routes'
import { play, type Script } from './script'
import { ScriptError } from './script-error'

export type FakeModelsOptions = Partial<Pick<Script, 'key' | 'models' | 'defaultAnswer'>>

/** Starts a server that speaks the model vendors' protocols, on a free port of the loopback address. */
export async function startFakeModels(options: FakeModelsOptions = {}): Promise<FakeModels> {
  // No idle timeout: a client that reuses a connection just as it runs out would fail at random.
  const server = createServer({ keepAliveTimeout: 0 })
  await once(server.listen(0, '127.0.0.1'), 'listening')
  return new FakeModels(server, options)
}

export class FakeModels {
  readonly origin: string
  /** The base URL to give each vendor's client. */
  readonly urls: Readonly<Record<'openai' | 'anthropic' | 'gemini', string>>
  readonly #server: Server
  readonly #options: FakeModelsOptions
  readonly #openLines = new Set<Line>()
  #requests: RecordedRequest[] = []
  #script: Script
  #serial = 0

  constructor(server: Server, options: FakeModelsOptions) {
    this.origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
    this.urls = { openai: `${this.origin}/v1`, anthropic: `${this.origin}/v1`, gemini: `${this.origin}/v1beta` }
    this.#server = server
    this.#options = options
    this.#script = firstScript(options)
    server.on('request', (incoming, response) => void this.#serve(incoming, new Line(response)))
  }

  /** Every request since the start or the last reset, oldest first. */
  get requests(): readonly RecordedRequest[] {
    return this.#requests
  }

  /** Queues answers; each request to a model takes one, whatever its protocol. */
  answer(...answers: Answer[]): void {
    this.#script.queue.push(...answers)
  }

  /** Sets the answer for when the queue is empty. Without one, such a request fails. */
  answerByDefault(answer: Answer | undefined): void {
    this.#script.defaultAnswer = answer
  }

  /** Sets what every vendor's model list holds, and what goes wrong when it is fetched. */
  listModels(models: Script['models'], fault?: Fault): void {
    this.#script.models = models
    this.#script.modelsFault = fault
  }

  /** Refuses requests that lack this key in the place where their vendor expects it. */
  requireKey(key: string | undefined): void {
    this.#script.key = key
  }

  /** Cuts off open responses, forgets the requests and goes back to the options it was started with. */
  reset(): void {
    this.#dropLines()
    this.#requests = []
    this.#script = firstScript(this.#options)
  }

  async close(): Promise<void> {
    this.#dropLines()
    const closed = new Promise((resolve) => this.#server.close(resolve))
    this.#server.closeAllConnections()
    await closed
  }

  #dropLines(): void {
    for (const line of this.#openLines) line.drop()
  }

  async #serve(incoming: IncomingMessage, line: Line): Promise<void> {
    this.#openLines.add(line)
    void line.ended.then(() => this.#openLines.delete(line))
    // Taken now, so that a request that is still arriving during a reset stays out of the next test.
    const [requests, script] = [this.#requests, this.#script]
    const { route, request } = await receive(incoming, line)
    requests.push(request)
    const exchange = { line, request, vendor: route.vendor }
    await play(script, route, exchange, ++this.#serial)
      .catch((error) => complain(exchange, error))
      .catch(() => line.drop())
  }
}

function firstScript({ key, defaultAnswer, models = ['fake-model'] }: FakeModelsOptions): Script {
  return { queue: [], key, defaultAnswer, models }
}

async function receive(incoming: IncomingMessage, line: Line): Promise<{ route: Route; request: RecordedRequest }> {
  const { method = 'GET', url = '/', headers } = incoming
  const [path = '', ...search] = url.split('?')
  const route = routeOf(method, path, headers)
  const body = await json(incoming).catch(() => undefined)
  const request = {
    protocol: route.name,
    method,
    path,
    query: Object.fromEntries(new URLSearchParams(search.join('?'))),
    headers,
    body: typeof body === 'object' && !Array.isArray(body) ? { ...body } : {},
    ended: line.ended,
    get ending() {
      return line.ending
    },
  }
  return { route, request }
}

async function complain(exchange: Exchange, error: unknown): Promise<void> {
  if (exchange.line.ending) return
  if (exchange.line.hasBegun) return exchange.line.drop()
  const { status, message } = error instanceof ScriptError ? error : new ScriptError(`the answer threw ${error}`)
  await sendRefusal(exchange, { kind: 'bad-request', status, message: `Fake models: ${message}` })
}
