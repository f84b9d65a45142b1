import { useState } from 'react'
import { clockNow } from '../platform/clock'

/** The time at which `value` last changed. */
export function useNowOnChange(value: unknown): Date {
  // The compiler takes the clock for a constant and would keep the first time it read.
  'use no memo'
  const [held, setHeld] = useState(() => ({ value, now: new Date(clockNow()) }))
  if (Object.is(held.value, value)) return held.now
  const read = { value, now: new Date(clockNow()) }
  setHeld(read)
  return read.now
}
