import { useState } from 'react'
import { clockNow } from '../platform/clock'

/** The time at which `value` last changed. */
export function useLastChangeTime(value: unknown): Date {
  // The React Compiler would treat the clock as constant and keep its first value.
  'use no memo'
  const [last, setLast] = useState(() => ({ value, now: new Date(clockNow()) }))
  if (Object.is(last.value, value)) return last.now
  const read = { value, now: new Date(clockNow()) }
  setLast(read)
  return read.now
}
