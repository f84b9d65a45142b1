import type { KeyDownEvent } from 'react-native'

/**
 * Tab stops at the selected row only. A list draws its rows anew in other places, so the others
 * would follow in any order, and far from the preview.
 */
export function tabStop(isSelected: boolean) {
  return { tabIndex: isSelected ? (0 as const) : (-1 as const) }
}

/** Lets the arrow keys select the row above or below; the focus goes along. */
export function rowKeys(step: (step: 1 | -1) => void) {
  return {
    onKeyDown: (event: KeyDownEvent) => {
      const { key } = event.nativeEvent
      if (key !== 'ArrowUp' && key !== 'ArrowDown') return
      event.preventDefault()
      const rows = event.currentTarget as unknown as HTMLElement
      step(key === 'ArrowUp' ? -1 : 1)
      requestAnimationFrame(() => {
        const selected = rows.querySelector<HTMLElement>('[aria-current="true"]')
        // The list brings it to the front itself.
        selected?.focus({ preventScroll: true })
      })
    },
  }
}
