import type { IncomingMessage, ServerResponse } from 'node:http'

export const LOOPBACK_ADDRESS = '127.0.0.1'

/** A foreign site can point its own name at this machine; its requests then still carry that name. */
export function isOwnHostName({ headers, socket }: IncomingMessage): boolean {
  return [LOOPBACK_ADDRESS, 'localhost'].some((name) => headers.host === `${name}:${socket.localPort}`)
}

/** Browsers set both headers themselves, and no script can. Old ones leave the second out. */
export function isFromOwnPage({ headers }: IncomingMessage): boolean {
  return headers.origin === `http://${headers.host}` && (headers['sec-fetch-site'] ?? 'same-origin') === 'same-origin'
}

export function refuse(response: ServerResponse, status: number, reason: string): void {
  response.writeHead(status, { 'content-type': 'text/plain; charset=utf-8', 'cache-control': 'no-store' }).end(reason)
}
