import { useMemo, useRef, useState } from 'react'
import { WebView as NativeWebView } from 'react-native-webview'
import { deliveryScript, pageDocument } from './channel'
import { FRAME_POLICIES } from './frame-policies'
import type { WebViewProps } from './types'
import { usePageChannel } from './use-page-channel'

const SEND = '(text) => ReactNativeWebView.postMessage(text)'
const OWN_DOCUMENT = /^about:(blank|srcdoc)(#.*)?$/
const FOREIGN_PAGE = /^https?:/i

export function WebView(props: WebViewProps) {
  const { html, kind, key, channel } = usePageChannel(props)
  const view = useRef<NativeWebView<object>>(null)
  const source = useMemo(() => ({ html: pageDocument(html, FRAME_POLICIES[kind], SEND) }), [html, kind])
  const deliver = (text: string) => view.current?.injectJavaScript(deliveryScript(text))
  const terminated = () => props.onFailure?.('terminated')
  const [escapedKey, setEscapedKey] = useState<string>()

  // Android lets a navigation go ahead when the rule below isn't asked in time. The page is then taken down.
  function escaped(url: string): boolean {
    if (!FOREIGN_PAGE.test(url)) return false
    channel.close()
    setEscapedKey(key)
    props.onFailure?.('load')
    return true
  }

  if (escapedKey === key) return null
  return (
    <NativeWebView<object>
      key={key}
      ref={view}
      source={source}
      accessibilityLabel={props.label}
      // The library hands an address that isn't on this list to the system's browser, so the rule below decides alone.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => OWN_DOCUMENT.test(url)}
      onLoadStart={({ nativeEvent }) => escaped(nativeEvent.url)}
      onMessage={({ nativeEvent }) => escaped(nativeEvent.url) || channel.receive(nativeEvent.data, deliver)}
      onError={() => props.onFailure?.('load')}
      onContentProcessDidTerminate={terminated}
      onRenderProcessGone={terminated}
      incognito
      cacheEnabled={false}
      domStorageEnabled={false}
      thirdPartyCookiesEnabled={false}
      setSupportMultipleWindows={false}
      allowsLinkPreview={false}
    />
  )
}
