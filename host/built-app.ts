import { createReadStream } from 'node:fs'
import { stat } from 'node:fs/promises'
import { extname, join, resolve, sep } from 'node:path'
import { pipeline } from 'node:stream/promises'
import { refuse } from './refusals'
import type { Pages } from './server'

const CONTENT_TYPES = new Map(
  Object.entries({
    '.html': 'text/html; charset=utf-8',
    '.js': 'text/javascript; charset=utf-8',
    '.mjs': 'text/javascript; charset=utf-8',
    '.css': 'text/css; charset=utf-8',
    '.txt': 'text/plain; charset=utf-8',
    '.json': 'application/json',
    '.map': 'application/json',
    '.wasm': 'application/wasm',
    '.svg': 'image/svg+xml',
    '.png': 'image/png',
    '.jpg': 'image/jpeg',
    '.jpeg': 'image/jpeg',
    '.gif': 'image/gif',
    '.webp': 'image/webp',
    '.ico': 'image/x-icon',
    '.ttf': 'font/ttf',
    '.otf': 'font/otf',
    '.woff': 'font/woff',
    '.woff2': 'font/woff2',
  }),
)

/** The bundler puts a digest of the content into such a name. */
const NEVER_CHANGES = /[.-][0-9a-f]{32}(@\dx)?\.\w+$/
const NOT_A_ROUTE = /^\/(_expo|assets|frames)\//

function appPolicy(host: string | undefined): string {
  return [
    "default-src 'none'",
    "script-src 'self' 'wasm-unsafe-eval'",
    // React Native's web build writes its style sheets while it runs.
    "style-src 'self' 'unsafe-inline'",
    "img-src 'self' data: blob:",
    "media-src 'self' data: blob:",
    "connect-src 'self' data: blob:",
    "font-src 'self'",
    "worker-src 'self'",
    // This also keeps a frame from sending itself, and what it knows, to another site.
    `frame-src http://${host}/frames/`,
    "frame-ancestors 'none'",
    "base-uri 'none'",
    "form-action 'none'",
  ].join('; ')
}

async function fileBelow(root: string, path: string): Promise<{ path: string; size: number } | undefined> {
  try {
    const file = join(root, decodeURIComponent(path))
    const found = file.startsWith(root + sep) ? await stat(file) : undefined
    return found?.isFile() ? { path: file, size: found.size } : undefined
  } catch {
    return undefined
  }
}

/** The files of a browser build. A page's address that is no file is a route, which the app resolves. */
export function builtApp(directory: string): Pages {
  const root = resolve(directory)
  return {
    async serve(path, request, response) {
      if (request.method !== 'GET' && request.method !== 'HEAD') return refuse(response, 405, 'Files can only be read.')
      const isRoute = !NOT_A_ROUTE.test(path) && (extname(path) === '' || request.headers.accept?.includes('text/html'))
      const file = (await fileBelow(root, path)) ?? (isRoute ? await fileBelow(root, '/index.html') : undefined)
      if (!file) return refuse(response, 404, 'There is no such file.')
      response.writeHead(200, {
        'content-type': CONTENT_TYPES.get(extname(file.path)) ?? 'application/octet-stream',
        'content-length': file.size,
        'cache-control': NEVER_CHANGES.test(file.path) ? 'max-age=31536000, immutable' : 'no-cache',
        'content-security-policy': appPolicy(request.headers.host),
      })
      await pipeline(createReadStream(file.path), response)
    },
  }
}
