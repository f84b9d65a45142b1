import type { KeyDownEvent } from 'react-native'

const DIRECTIONS: Record<string, 'left' | 'right'> = { ArrowLeft: 'left', ArrowRight: 'right' }

/** Makes the arrow keys work like swipes while the focus is inside the view. */
export function swipeWithKeys(swipe: (to: 'left' | 'right') => void) {
  return {
    onKeyDown: (event: KeyDownEvent) => {
      const { nativeEvent } = event
      const to = DIRECTIONS[nativeEvent.key]
      if (!to || ('repeat' in nativeEvent && nativeEvent.repeat)) return
      event.preventDefault()
      swipe(to)
    },
  }
}
