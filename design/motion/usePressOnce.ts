import { useState } from 'react'
import { createPressOnce } from './createPressOnce'

/** Wraps `onPress` so that further presses are ignored while it is running. */
export function usePressOnce<Press extends unknown[]>(
  onPress: ((...press: Press) => unknown) | null | undefined,
): ((...press: Press) => void) | undefined {
  const [once] = useState(createPressOnce)
  if (!onPress) return undefined
  return (...press) => once(() => onPress(...press))
}
