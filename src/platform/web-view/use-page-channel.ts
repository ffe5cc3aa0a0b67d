import { useImperativeHandle, useLayoutEffect, useMemo, useRef } from 'react'
import { uniqueName } from '@/platform/environment/unique-name'
import { PageChannel } from './channel'
import type { WebViewProps } from './types'

/** A channel for each page that is shown, and a key that gives each page a view of its own. */
export function usePageChannel({ html, kind, onMessage, ref }: WebViewProps) {
  const listener = useRef(onMessage)
  useLayoutEffect(() => {
    listener.current = onMessage
  })
  const page = useMemo(
    () => ({ html, kind, key: uniqueName(), channel: new PageChannel((text) => listener.current?.(text)) }),
    [html, kind],
  )
  useImperativeHandle(ref, () => ({ postMessage: page.channel.postMessage }), [page])
  return page
}
