import { useLayoutEffect, useRef } from 'react'
import { pageDocument } from './channel'
import { FRAME_POLICIES, framePath } from './frame-policies'
import type { WebViewProps } from './types'
import { usePageChannel } from './use-page-channel'

/** The frame's loader (`host/frames.ts`) leaves its end of the channel under this name. */
const SEND = '(text) => nimbrelPort.postMessage(text)'
const LOAD_PATIENCE_MS = 15_000
const FILL = { border: 0, width: '100%', height: '100%' }

export function WebView(props: WebViewProps) {
  const { html, kind, key, channel } = usePageChannel(props)
  const frame = useRef<HTMLIFrameElement>(null)
  const latest = useRef(props)
  useLayoutEffect(() => {
    latest.current = props
  })

  useLayoutEffect(() => {
    const { port1, port2 } = new MessageChannel()
    const greeted = new AbortController()
    const timer = setTimeout(() => latest.current.onFailure?.('load'), LOAD_PATIENCE_MS)
    port1.onmessage = ({ data }) => channel.receive(data, (text) => port1.postMessage(text))
    const greet = ({ source }: MessageEvent) => {
      const loader = frame.current?.contentWindow
      // Every sandboxed frame has the origin "null", so only the sender tells ours from the others.
      if (!loader || source !== loader) return
      // Once only: a page that sends its frame to a loader with a wider policy finds nothing there.
      greeted.abort()
      clearTimeout(timer)
      loader.postMessage(pageDocument(html, FRAME_POLICIES[kind], SEND), '*', [port2])
    }
    window.addEventListener('message', greet, { signal: greeted.signal })
    return () => {
      greeted.abort()
      clearTimeout(timer)
      port1.close()
    }
  }, [html, kind, channel])

  return <iframe key={key} ref={frame} title={props.label} src={framePath(kind)} sandbox="allow-scripts" style={FILL} />
}
