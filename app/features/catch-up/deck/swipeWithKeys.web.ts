import type { KeyDownEvent } from 'react-native'

const DIRECTIONS: Record<string, 'left' | 'right'> = { ArrowLeft: 'left', ArrowRight: 'right' }

/** Lets the arrow keys do what a swipe does, wherever the focus is in the view. */
export function swipeWithKeys(swipe: (to: 'left' | 'right') => void) {
  return {
    onKeyDown: (event: KeyDownEvent) => {
      const { nativeEvent } = event
      const to = DIRECTIONS[nativeEvent.key]
      // A key that is held down repeats itself; nobody decides as fast.
      if (!to || ('repeat' in nativeEvent && nativeEvent.repeat)) return
      event.preventDefault()
      swipe(to)
    },
  }
}
