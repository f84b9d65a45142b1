import type { FocusEvent } from 'react-native'

/** Whether the keyboard has brought the focus here, and no finger or mouse. */
export function reachedByKey({ target }: FocusEvent): boolean {
  return (target as unknown as Element).matches(':focus-visible')
}
