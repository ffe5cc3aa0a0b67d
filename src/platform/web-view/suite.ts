/*
 * Cases for the web view that talk to small pages which greet once and then answer each text. All
 * that a page says lands in its `heard` list, and the cases wait for that list to reach an exact
 * content. A repeated greeting therefore gives away a page that was loaded again.
 */
import { createElement, createRef, type ReactNode } from 'react'
import { equal, eventually } from '@/platform/suites/checks'
import type { Suite } from '@/platform/suites/types'
import { WebView } from './index'
import type { WebViewHandle } from './types'

/** Draws `content` in the place of what it drew before. */
export type Draw = (content: ReactNode) => Promise<void>

function answeringPage(name: string) {
  const heard: string[] = []
  const ref = createRef<WebViewHandle>()
  const html = `<script>
    nimbrel.postMessage('${name} is here')
    nimbrel.onMessage = (text) => nimbrel.postMessage('${name} got ' + text)
  </script>`
  // Each call makes a new element and a new `onMessage`, but with the same text, ref and list.
  const view = (key: string) =>
    createElement(WebView, { key, ref, html, kind: 'offline', label: name, onMessage: (text) => heard.push(text) })
  return { heard, ref, view }
}

export function webViewSuite(draw: Draw): Suite {
  return {
    'texts go both ways unchanged and in order, also those sent before the page has loaded': async () => {
      const page = answeringPage('a')
      // A quote, a closing script tag, a backslash, a line separator and a character beyond ASCII:
      // each could be damaged when a text is pasted into a script.
      const awkward = '"</script>\\ \u2028雨'
      await draw(page.view('only'))
      page.ref.current?.postMessage('early')
      await eventually(() => page.heard, ['a is here', 'a got early'])
      // Drawn again with the same key and text, the page must stay as it is: "a is here" is
      // expected only once below.
      await draw(page.view('only'))
      page.ref.current?.postMessage(awkward)
      await eventually(() => page.heard, ['a is here', 'a got early', `a got ${awkward}`])
      await draw(null)
    },

    'each view hears its own page alone, and another text loads afresh': async () => {
      const [a, b, c] = [answeringPage('a'), answeringPage('b'), answeringPage('c')]
      await draw([a.view('left'), b.view('right')])
      await eventually(() => [a.heard, b.heard], [['a is here'], ['b is here']])
      // The left view keeps its key but gets another text, so page c must replace page a, while b
      // goes on undisturbed.
      await draw([c.view('left'), b.view('right')])
      c.ref.current?.postMessage('hello')
      await eventually(() => c.heard, ['c is here', 'c got hello'])
      equal([a.heard, b.heard], [['a is here'], ['b is here']])
      await draw(null)
    },
  }
}
