import { createContext, useContext } from 'react'
import type { PressableProps } from 'react-native'

/** True inside a row that opens a menu when it is held. */
export const InHeldRow = createContext(false)

/** A control that is pressed for longer than this, in milliseconds, was held and not tapped. */
export const HOLD_TAP_LIMIT_MS = 300

type PressProps = Pick<PressableProps, 'onLongPress' | 'delayLongPress'>

/** A pressable with a long press of its own doesn't take its end for a tap. */
export const HELD_PRESS: PressProps = Object.freeze({
  onLongPress: () => {},
  delayLongPress: HOLD_TAP_LIMIT_MS,
})
const NO_PROPS: PressProps = Object.freeze({})

/**
 * Keeps a hold of the whole row from tapping the control under the finger. Spread the answer onto
 * the control's pressable, before its own `onPress`.
 */
export function useHeldPress(props: PressProps = NO_PROPS): PressProps {
  return useContext(InHeldRow) ? HELD_PRESS : props
}
