import { useImperativeHandle, useRef, useState } from 'react'
import { Platform, StyleSheet, TextInput, type TextInputInstance } from 'react-native'
import { KeyboardController } from 'react-native-keyboard-controller'
import { WebView } from 'react-native-webview'
import type { EditorFrameProps } from './editorFrameProps'
import { usePageAddress } from './loadEditorPage'

const IS_ANDROID = Platform.OS === 'android'
/** Wait this long before the web view takes the focus. Otherwise the keyboard would close again. */
const KEYBOARD_RISES_MS = 100

export function EditorFrame({ ref, onEnvelope }: EditorFrameProps) {
  const view = useRef<WebView<object>>(null)
  const keyboardField = useRef<TextInputInstance>(null)
  const [starts, setStarts] = useState(1)
  const startAgain = () => setStarts((before) => before + 1)
  const post = (envelope: string) =>
    view.current?.injectJavaScript(`receiveFromApp(${JSON.stringify(envelope)}); true`)
  // Android doesn't open the keyboard if a page focuses itself, only for a text field of the app.
  const giveFocus = () => {
    if (!IS_ANDROID) return
    if (KeyboardController.isVisible()) {
      view.current?.requestFocus()
      return
    }
    keyboardField.current?.focus()
    setTimeout(() => view.current?.requestFocus(), KEYBOARD_RISES_MS)
  }
  useImperativeHandle(ref, () => ({ post, giveFocus }))
  const uri = usePageAddress()
  if (uri === null) return null
  return (
    <>
      {IS_ANDROID && <TextInput ref={keyboardField} aria-hidden style={styles.unseen} />}
      <WebView<object>
        // On Android, a web view whose page was terminated can't be reused.
        key={starts}
        ref={view}
        source={{ uri }}
        // Lets Android open the page's file, which is outside the app's package. The page's scripts
        // still can't read files.
        allowFileAccess
        originWhitelist={['file://*']}
        onShouldStartLoadWithRequest={({ url }) => url === uri}
        onMessage={({ nativeEvent }) => onEnvelope(nativeEvent.data)}
        // Phones terminate web pages when memory is low.
        onContentProcessDidTerminate={startAgain}
        onRenderProcessGone={startAgain}
        hideKeyboardAccessoryView
        keyboardDisplayRequiresUserAction={false}
        style={styles.seeThrough}
      />
    </>
  )
}

const styles = StyleSheet.create({
  seeThrough: { backgroundColor: 'transparent' },
  unseen: { position: 'absolute', width: 1, height: 1, opacity: 0 },
})
