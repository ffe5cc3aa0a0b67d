import type { Ref } from 'react'
import type { FrameKind } from './frame-policies'

export interface WebViewHandle {
  /** Reaches the page's `nimbrel.onMessage`. Texts wait until the page has loaded. */
  postMessage(text: string): void
}

/** Shows a page that can reach nothing of the app but these messages. It fills its parent. */
export interface WebViewProps {
  /** Its scripts find `nimbrel.postMessage(text)`, and may set `nimbrel.onMessage`. Another text loads afresh. */
  html: string
  kind: FrameKind
  /** For screen readers. */
  label: string
  onMessage?(text: string): void
  onFailure?(reason: 'load' | 'terminated'): void
  ref?: Ref<WebViewHandle>
}
