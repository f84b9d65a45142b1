import { useState } from 'react'

/** Keeps a sheet's last value while it closes, so that its content doesn't change. */
export function useLastValueWhileClosing<Value>(visible: boolean, value: Value): Value {
  const [latest, setLatest] = useState({ value })
  if (visible && !Object.is(latest.value, value)) setLatest({ value })
  return visible ? value : latest.value
}
