import type { KeyDownEvent } from 'react-native'

/** The arrow keys move the focused row to another place in its list. */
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
