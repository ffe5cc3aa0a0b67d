import { useMemo, useRef } from 'react'
import { WebView as NativeWebView } from 'react-native-webview'
import { deliveryScript, pageDocument } from './channel'
import { FRAME_POLICIES } from './frame-policies'
import type { WebViewProps } from './types'
import { usePageChannel } from './use-page-channel'

const SEND = '(text) => ReactNativeWebView.postMessage(text)'
const OWN_DOCUMENT = /^about:(blank|srcdoc)(#.*)?$/

export function WebView(props: WebViewProps) {
  const { html, kind, key, channel } = usePageChannel(props)
  const view = useRef<NativeWebView<object>>(null)
  const source = useMemo(() => ({ html: pageDocument(html, FRAME_POLICIES[kind], SEND) }), [html, kind])
  const deliver = (text: string) => view.current?.injectJavaScript(deliveryScript(text))
  const terminated = () => props.onFailure?.('terminated')
  return (
    <NativeWebView<object>
      key={key}
      ref={view}
      source={source}
      accessibilityLabel={props.label}
      // The library hands an address that isn't on this list to the system's browser, so the rule below decides alone.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => OWN_DOCUMENT.test(url)}
      onMessage={({ nativeEvent }) => channel.receive(nativeEvent.data, deliver)}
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
