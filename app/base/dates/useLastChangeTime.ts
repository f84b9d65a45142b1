import { useState } from 'react'
import { clockNow } from '../platform/clock'

/** The time at which `value` last changed. */
export function useLastChangeTime(value: unknown): Date {
  // The React Compiler would treat the clock as constant and keep its first value.
  'use no memo'
  const [held, setHeld] = useState(() => ({ value, now: new Date(clockNow()) }))
  if (Object.is(held.value, value)) return held.now
  const read = { value, now: new Date(clockNow()) }
  setHeld(read)
  return read.now
}
