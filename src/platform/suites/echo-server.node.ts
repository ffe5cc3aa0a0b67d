/*
 * A small HTTP server on the loopback address whose answers are chosen by path, with details such
 * as the status taken from the query. Each request is noted in `seen` and then handed to its
 * route. Some routes leave their response open in a shared set, and a later request to "/finish"
 * or "/break" ends or cuts whatever is in it. A test therefore drives one open response by sending
 * a second request.
 */
import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { text } from 'node:stream/consumers'
import { gzipSync } from 'node:zlib'

export interface EchoServer {
  origin: string
  /** The path and query of each request so far. */
  seen: string[]
  close(): void
}

type Route = (response: ServerResponse, query: URLSearchParams, request: IncomingMessage) => unknown

const RAIN = Buffer.from('雨')

function createRoutes(seen: string[]): Map<string, Route> {
  const waiting = new Set<ServerResponse>()
  // A response leaves the set by itself once it closes, so "/waiting" also tells when a client has
  // given up.
  const wait = (response: ServerResponse) => waiting.add(response.on('close', () => waiting.delete(response)))
  return new Map<string, Route>(
    Object.entries({
      '/echo': async (response, _query, request) => {
        const { method, url, headers } = request
        response
          .setHeader('set-cookie', 'visitor=1')
          .end(JSON.stringify({ method, url, headers, body: await text(request) }))
      },
      '/status': (response, query) => response.writeHead(Number(query.get('is')), { 'retry-after': '7' }).end('why'),
      '/redirect': (response, query) =>
        response.writeHead(Number(query.get('status')), { location: query.get('to') ?? '' }).end(),
      '/gzip': (response) => response.writeHead(200, { 'content-encoding': 'gzip' }).end(gzipSync('unpacked')),
      // Half a character now, the rest on "/finish".
      '/stream': (response) => {
        // The character takes three bytes in UTF-8: two go out here and the third on "/finish". A
        // reader that decodes each chunk alone gets broken text.
        response.write(RAIN.subarray(0, 2))
        wait(response)
      },
      '/silent': wait,
      '/finish': (response) => {
        // This ends the responses of "/silent" too, which then carry only the last byte.
        for (const stream of waiting) stream.end(RAIN.subarray(2))
        response.end()
      },
      '/break': (response) => {
        for (const stream of waiting) stream.destroy()
        response.end()
      },
      '/waiting': (response) => response.end(`${waiting.size}`),
      '/seen': (response) => response.end(JSON.stringify(seen)),
    } satisfies Record<string, Route>),
  )
}

/** The far end of the HTTP port in tests. */
export async function startEchoServer(): Promise<EchoServer> {
  const seen: string[] = []
  const routes = createRoutes(seen)
  const server = createServer((request, response) => {
    const { pathname, search, searchParams } = new URL(request.url ?? '', 'http://echo.invalid')
    // Noted before the lookup, so unknown paths count, and "/seen" lists its own request.
    seen.push(pathname + search)
    const route = routes.get(pathname)
    // An unknown path gets no status at all: the client sees its connection break.
    if (route) route(response, searchParams, request)
    else request.socket.destroy()
  })
  // Port 0 lets the system pick a free one, so several servers can run side by side. `unref` lets
  // the process end while a server is still open.
  await once(server.listen(0, '127.0.0.1').unref(), 'listening')
  return {
    origin: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    seen,
    // `close` alone would only stop new connections, and the responses still waiting would stay
    // open.
    close: () => server.close().closeAllConnections(),
  }
}
