import type { TextInputKeyPressEvent } from 'react-native'

/** Enter calls `onEnter`, and Shift+Enter starts a new line. */
export function enterKey(onEnter: () => void) {
  return (event: TextInputKeyPressEvent) => {
    const key = event.nativeEvent
    if (!(key instanceof KeyboardEvent) || key.key !== 'Enter' || key.shiftKey) return
    // Ignores Enter while it confirms a word in an input method, for example in Japanese. Safari has already ended the
    // word by then, and only the key code shows it.
    if (key.isComposing || key.keyCode === 229) return
    event.preventDefault()
    onEnter()
  }
}
