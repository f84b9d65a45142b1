import { useImperativeHandle, useRef } from 'react'
import { WebView } from 'react-native-webview'
import type { EditorFrameProps } from './editorFrameProps'
import { editorPageAsset } from './editorPageAsset'

const SEE_THROUGH = { backgroundColor: 'transparent' }

/** The editor page in a phone's web view, which may load nothing else. */
export function EditorFrame({ ref, onEnvelope }: EditorFrameProps) {
  const view = useRef<WebView<object>>(null)
  const post = (envelope: string) =>
    view.current?.injectJavaScript(`receiveFromApp(${JSON.stringify(envelope)}); true`)
  useImperativeHandle(ref, () => ({ post }))
  const uri = editorPageAsset.localUri ?? editorPageAsset.uri
  return (
    <WebView<object>
      ref={view}
      source={{ uri }}
      originWhitelist={['file://*', 'http://localhost*']}
      onShouldStartLoadWithRequest={({ url }) => url === uri}
      onMessage={({ nativeEvent }) => onEnvelope(nativeEvent.data)}
      hideKeyboardAccessoryView
      keyboardDisplayRequiresUserAction={false}
      style={SEE_THROUGH}
    />
  )
}

/** On phones it came with the app. */
export async function loadEditorPage(): Promise<void> {}
