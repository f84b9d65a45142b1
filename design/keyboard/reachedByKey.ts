import type { FocusEvent } from 'react-native'

/** Whether the keyboard has brought the focus here, and no finger. Phones have only fingers. */
export function reachedByKey(_event: FocusEvent): boolean {
  return false
}
