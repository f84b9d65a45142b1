import type { KeyDownEvent } from 'react-native'

/**
 * Only the selected row can be reached with Tab, and the arrow keys select the others. Tab would scroll the list to a
 * row further down, and scrolling selects another row.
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
