import type { FocusEvent } from 'react-native'

export function reachedByKey({ target }: FocusEvent): boolean {
  return (target as unknown as Element).matches(':focus-visible')
}
