import { createContext, useContext } from 'react'
import type { PressableProps } from 'react-native'

/** Opens the menu of the surrounding row; null if there is none. */
export const HeldRowContext = createContext<(() => void) | null>(null)

const HOLD_MS = 300

type HeldPress = Pick<
  PressableProps,
  'onLongPress' | 'delayLongPress' | 'accessibilityActions' | 'onAccessibilityAction'
>

/** Returns props for a control's pressable that open the surrounding row's menu after a long press. */
export function useRowMenuPress(): HeldPress {
  const openMenu = useContext(HeldRowContext)
  if (openMenu === null) return {}
  return {
    onLongPress: openMenu,
    delayLongPress: HOLD_MS,
    accessibilityActions: [{ name: 'longpress', label: 'More actions' }],
    onAccessibilityAction: openMenu,
  }
}
