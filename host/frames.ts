import type { ServerResponse } from 'node:http'
import { FRAME_POLICIES, framePath } from '@/platform/web-view/frame-policies'

/** Greets the app, and becomes the page that the app sends back. */
const LOADER = `<!doctype html><meta charset="utf-8"><title>Nimbrel</title><script>
addEventListener('message', (event) => {
  if (event.source !== parent || !event.ports[0]) return
  const port = (globalThis.nimbrelPort = event.ports[0])
  port.onmessage = ({ data }) => nimbrel.onMessage?.(data)
  document.open()
  document.write(event.data)
  document.close()
})
addEventListener('load', () => parent.postMessage('ready', '*'))
</script>`

const policyByPath = new Map(Object.entries(FRAME_POLICIES).map(([kind, policy]) => [framePath(kind), policy]))

/** Answers whether `path` is a frame's. */
export function serveFrame(path: string, response: ServerResponse): boolean {
  const policy = policyByPath.get(path)
  if (!policy) return false
  response.writeHead(200, {
    'content-type': 'text/html; charset=utf-8',
    'cache-control': 'no-cache',
    // With "sandbox" here, the frame has no origin of ours even when it is opened by itself.
    'content-security-policy': `${policy}; sandbox allow-scripts; frame-ancestors 'self'`,
  })
  response.end(LOADER)
  return true
}
