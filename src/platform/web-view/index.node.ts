/*
 * The web view under Node: it draws nothing and runs the page's scripts in a `node:vm` context,
 * joined to the app by the same channel and bridge script as elsewhere. A change of text or
 * channel stops the old page and runs a new one.
 */
import { createContext, runInContext } from 'node:vm'
import { useEffect } from 'react'
import { bridgeScript, deliveryScript, type PageChannel } from './channel'
import type { WebViewProps } from './types'
import { usePageChannel } from './use-page-channel'

/** Runs a page's inline scripts, without a document. Enough for tests of what is said, and no sandbox. */
function runPage(html: string, channel: PageChannel): () => void {
  let running = true
  const loaded: (() => void)[] = []
  const page = createContext({
    addEventListener: (_type: string, listener: () => void) => loaded.push(listener),
    // Delivered in a microtask, so a script finishes before the app hears it, and a page stopped
    // meanwhile isn't heard.
    send: (raw: string) =>
      queueMicrotask(() => running && channel.receive(raw, (text) => runInContext(deliveryScript(text), page))),
  })
  runInContext(bridgeScript('send'), page)
  for (const [, script = ''] of html.matchAll(/<script>(.*?)<\/script>/gs)) runInContext(script, page)
  // Last, so that texts held back until loading find the `nimbrel.onMessage` that the scripts have
  // set.
  for (const listener of loaded) listener()
  return () => {
    running = false
  }
}

export function WebView(props: WebViewProps): null {
  const { html, channel } = usePageChannel(props)
  useEffect(() => runPage(html, channel), [html, channel])
  return null
}
