import type { KeyDownEvent } from 'react-native'

/** Moves the focused row up and down with the arrow keys. */
export function stepWithKeys(step: (step: 1 | -1) => void) {
  return {
    tabIndex: 0 as const,
    onKeyDown: (event: KeyDownEvent) => {
      const { key } = event.nativeEvent
      if (key !== 'ArrowUp' && key !== 'ArrowDown') return
      event.preventDefault()
      step(key === 'ArrowUp' ? -1 : 1)
    },
  }
}
