import { useState } from 'react'

/** Keeps what a sheet showed last, so that it doesn't change while it slides away. */
export function useHeldWhileClosing<Value>(visible: boolean, value: Value): Value {
  const [held, setHeld] = useState({ value })
  if (visible && !Object.is(held.value, value)) setHeld({ value })
  return visible ? value : held.value
}
