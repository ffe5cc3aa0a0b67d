/*
 * Runs the HTTP server on the loopback address and hands each request to one of three answerers. A
 * request must first carry the host's own name; then the relay's path goes to `relay`, a frame's
 * path to `serveFrame`, and the rest to the `Pages` of the caller. Socket upgrades come in by a
 * separate event and pass their own checks.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Duplex } from 'node:stream'
import { createNodeTransport } from '@/platform/http/transport.node'
import { RELAY_PATH } from '@/platform/http/wire'
import { serveFrame } from './frames'
import { isFromOwnPage, isOwnHostName, LOOPBACK_ADDRESS, refuse } from './refusals'
import { relay } from './relay'

/** Where the app's own files come from. */
export interface Pages {
  /**
   * `path` has lost its query; `request.url` still has it.
   */
  serve(path: string, request: IncomingMessage, response: ServerResponse): Promise<void>
  upgrade?(request: IncomingMessage, socket: Duplex): void
}

export interface Host {
  origin: string
  close(): void
}

/** A relayed request's address and headers all travel in one header. */
const MAX_HEADER_BYTES = 256 * 1024

const ALWAYS = new Map([
  ['x-content-type-options', 'nosniff'],
  ['referrer-policy', 'same-origin'],
  ['cross-origin-resource-policy', 'same-origin'],
  ['cross-origin-opener-policy', 'same-origin'],
])

/** Port 0 takes a free one. */
export async function startHost(pages: Pages, port: number, transport = createNodeTransport()): Promise<Host> {
  async function answer(request: IncomingMessage, response: ServerResponse): Promise<void> {
    // Set before anything is answered, so refusals carry these headers too.
    response.setHeaders(ALWAYS)
    if (!isOwnHostName(request)) return refuse(response, 403, 'Nimbrel answers only under its own address.')
    const [path = '/'] = (request.url ?? '/').split('?')
    if (path === RELAY_PATH) return relay(transport, request, response)
    if (!serveFrame(path, response)) await pages.serve(path, request, response)
  }

  const server = createServer({ maxHeaderSize: MAX_HEADER_BYTES }, (request, response) => {
    // The head may already be sent when something fails, so no status can be given: the connection
    // is cut.
    answer(request, response).catch(() => response.destroy())
  })
  // Upgrades never pass through `answer`, so the host name is checked again here, and the origin
  // as well.
  server.on('upgrade', (request, socket) => {
    if (pages.upgrade && isOwnHostName(request) && isFromOwnPage(request)) pages.upgrade(request, socket)
    else socket.destroy()
  })
  // The real port is known only after this, and a port already in use rejects here.
  await once(server.listen(port, LOOPBACK_ADDRESS), 'listening')
  const bound = server.address() as AddressInfo
  // `close` by itself would leave busy connections open until they end.
  return { origin: `http://${bound.address}:${bound.port}`, close: () => server.close().closeAllConnections() }
}
