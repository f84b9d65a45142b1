import { useState } from 'react'

/** Keeps a sheet's last value while it closes, so that its content doesn't change. */
export function useHeldWhileClosing<Value>(visible: boolean, value: Value): Value {
  const [held, setHeld] = useState({ value })
  if (visible && !Object.is(held.value, value)) setHeld({ value })
  return visible ? value : held.value
}
