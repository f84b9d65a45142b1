import { createContext, useContext } from 'react'
import type { PressableProps } from 'react-native'

/** Opens the menu of the row around a control; null where holding it does nothing. */
export const HeldRowContext = createContext<(() => void) | null>(null)

/** A control that is pressed for longer than this, in milliseconds, was held and not tapped. */
const HOLD_MS = 300

type HeldPress = Pick<
  PressableProps,
  'onLongPress' | 'delayLongPress' | 'accessibilityActions' | 'onAccessibilityAction'
>

/**
 * Lets a hold of a control open the menu of its whole row, where it then isn't taken for a tap.
 * Spread the answer onto the control's pressable.
 */
export function useHeldPress(): HeldPress {
  const openMenu = useContext(HeldRowContext)
  if (openMenu === null) return {}
  return {
    onLongPress: openMenu,
    delayLongPress: HOLD_MS,
    accessibilityActions: [{ name: 'longpress', label: 'More actions' }],
    onAccessibilityAction: openMenu,
  }
}
