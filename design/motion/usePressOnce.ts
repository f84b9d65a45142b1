import { useState } from 'react'
import { createPressOnce } from './createPressOnce'

/** The same `onPress`, which does what takes a while only once. */
export function usePressOnce<Press extends unknown[]>(
  onPress: ((...press: Press) => unknown) | null | undefined,
): ((...press: Press) => void) | undefined {
  const [once] = useState(createPressOnce)
  if (!onPress) return undefined
  return (...press) => once(() => onPress(...press))
}
