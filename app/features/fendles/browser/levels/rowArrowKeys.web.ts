import type { KeyDownEvent } from 'react-native'

/**
 * Only the selected row can be reached with Tab. The list reuses the elements of its rows, so Tab would otherwise go
 * through them in a random order.
 */
export function tabStop(isSelected: boolean) {
  return { tabIndex: isSelected ? (0 as const) : (-1 as const) }
}

export function rowArrowKeys(step: (step: 1 | -1) => void) {
  return {
    onKeyDown: (event: KeyDownEvent) => {
      const { key } = event.nativeEvent
      if (key !== 'ArrowUp' && key !== 'ArrowDown') return
      event.preventDefault()
      const rows = event.currentTarget as unknown as HTMLElement
      step(key === 'ArrowUp' ? -1 : 1)
      requestAnimationFrame(() => {
        const selected = rows.querySelector<HTMLElement>('[aria-current="true"]')
        // Selecting a row already scrolls the list to it.
        selected?.focus({ preventScroll: true })
      })
    },
  }
}
