import type { TextInputKeyPressEvent } from 'react-native'

/** Shift with Enter begins a new line. */
export function enterKey(onEnter: () => void) {
  return (event: TextInputKeyPressEvent) => {
    const key = event.nativeEvent
    if (!(key instanceof KeyboardEvent) || key.key !== 'Enter' || key.shiftKey) return
    // It ends a word of a language that is written in steps.
    if (key.isComposing) return
    event.preventDefault()
    onEnter()
  }
}
