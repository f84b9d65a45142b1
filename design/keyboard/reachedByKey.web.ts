import type { FocusEvent } from 'react-native'

/** Whether the focus was moved here with the keyboard rather than by touch or mouse. */
export function reachedByKey({ target }: FocusEvent): boolean {
  return (target as unknown as Element).matches(':focus-visible')
}
