import type { KeyDownEvent } from 'react-native'

/** Lets the arrow keys move between the buttons of a menu. Spread this onto the view around them. */
export const arrowKeys = { onKeyDown: moveFocus }

function moveFocus(event: KeyDownEvent): void {
  const { key } = event.nativeEvent
  if (key !== 'ArrowUp' && key !== 'ArrowDown') return
  event.preventDefault()
  const menu = event.currentTarget as unknown as HTMLElement
  const buttons = [...menu.querySelectorAll('button')]
  const focused = buttons.findIndex((button) => button.matches(':focus'))
  buttons.at((focused + (key === 'ArrowUp' ? -1 : 1)) % buttons.length)?.focus()
}
