import { once } from 'node:events'
import { type IncomingMessage, request as send } from 'node:http'
import { connect } from 'node:net'
import { pipeline } from 'node:stream/promises'
import type { Pages } from './server'

/** The pages of the bundler's own server, with the sockets of its fast refresh. That needs `eval`, so no policy. */
export function liveApp(bundler: { host: string; port: number }): Pages {
  return {
    async serve(_path, request, response) {
      const forwarded = send({ ...bundler, path: request.url, method: request.method, headers: request.headers })
      const [answer] = (await once(request.pipe(forwarded), 'response')) as [IncomingMessage]
      await pipeline(answer, response.writeHead(answer.statusCode ?? 502, answer.headers))
    },
    upgrade(request, socket) {
      const headers = Object.entries(request.headers).map(([name, value]) => `${name}: ${value}`)
      const far = connect(bundler)
      far.write([`GET ${request.url} HTTP/1.1`, ...headers, '', ''].join('\r\n'))
      pipeline(socket, far, socket).catch(() => {})
    },
  }
}
