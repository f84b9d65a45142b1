import type { FocusEvent } from 'react-native'

/** Whether the focus was moved here with the keyboard. Always false on phones. */
export function reachedByKey(_event: FocusEvent): boolean {
  return false
}
