import { useEffect, useState } from 'react'
import { useKeyboardState } from 'react-native-keyboard-controller'
import { useSharedValue, withDelay, withTiming } from 'react-native-reanimated'

export const PANEL_MS = { in: 260, out: 220 }

/**
 * Animates the height of the format panel when it opens and closes. When the panel and the keyboard
 * replace each other, the content above them doesn't move.
 */
export function usePanelRise(panelHeight: number) {
  const keyboardHeight = useKeyboardState(({ height }) => height)
  const [lastKeyboardHeight, setLast] = useState(keyboardHeight)
  if (keyboardHeight > 0 && keyboardHeight !== lastKeyboardHeight) setLast(keyboardHeight)

  const panel = useSharedValue(0)
  useEffect(() => {
    if (panelHeight > 0 && keyboardHeight > 0) panel.set(panelHeight)
    else if (panelHeight > 0) panel.set(withTiming(panelHeight, { duration: PANEL_MS.in }))
    else {
      // The keyboard may come back in place of the panel, so give it time to do so.
      const closing = withTiming(0, { duration: PANEL_MS.out })
      panel.set(lastKeyboardHeight > 0 ? withDelay(PANEL_MS.in, closing) : closing)
    }
  }, [panel, panelHeight, keyboardHeight, lastKeyboardHeight])
  return { panel, lastKeyboardHeight }
}
