import { useImperativeHandle, useRef, useState } from 'react'
import { WebView } from 'react-native-webview'
import type { EditorFrameProps } from './editorFrameProps'
import { usePageAddress } from './loadEditorPage'

const SEE_THROUGH = { backgroundColor: 'transparent' }

/** The editor page in a phone's web view, which may load nothing else. */
export function EditorFrame({ ref, onEnvelope }: EditorFrameProps) {
  const view = useRef<WebView<object>>(null)
  const [starts, setStarts] = useState(1)
  const startAgain = () => setStarts((before) => before + 1)
  const post = (envelope: string) =>
    view.current?.injectJavaScript(`receiveFromApp(${JSON.stringify(envelope)}); true`)
  useImperativeHandle(ref, () => ({ post }))
  const uri = usePageAddress()
  if (uri === null) return null
  return (
    <WebView<object>
      // One whose page was ended can't be used again.
      key={starts}
      ref={view}
      source={{ uri }}
      // Else Android opens no file outside the app's package. The page itself can read none.
      allowFileAccess
      originWhitelist={['file://*']}
      onShouldStartLoadWithRequest={({ url }) => url === uri}
      onMessage={({ nativeEvent }) => onEnvelope(nativeEvent.data)}
      // Phones end web pages when memory is short.
      onContentProcessDidTerminate={startAgain}
      onRenderProcessGone={startAgain}
      hideKeyboardAccessoryView
      keyboardDisplayRequiresUserAction={false}
      style={SEE_THROUGH}
    />
  )
}
