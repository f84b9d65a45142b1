import type { KeyDownEvent } from 'react-native'

/**
 * Lets the space bar press a check box, tab or switch: the web's pressable leaves that to the
 * browser, which does it for buttons only. Goes to `onKeyDown`.
 */
export function pressWithSpace(press: () => void) {
  return (event: KeyDownEvent) => {
    if (event.nativeEvent.key !== ' ') return
    // Otherwise the page scrolls.
    event.preventDefault()
    press()
  }
}
