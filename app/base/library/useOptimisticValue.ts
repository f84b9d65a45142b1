import { useState } from 'react'

type Asked<Value> = {
  value: Value
  isSaved: boolean
  /** The stored value at the time this one was saved. */
  savedOver?: Value
}

/**
 * A value that changes immediately when the person edits it, so that quick taps build on each other rather than on
 * the stored value. `change` returns whether it was saved.
 */
export function useOptimisticValue<Value extends string | number | null>(
  stored: Value,
  change: (value: NonNullable<Value>) => Promise<boolean>,
) {
  const [asked, setAsked] = useState<Asked<Value> | null>(null)
  // Whether the library was read again after the save. It then contains this value, or a newer one from another device.
  const isRead = stored === asked?.value || stored !== (asked?.savedOver ?? stored)
  if (asked?.isSaved && isRead) setAsked(null)
  else if (asked?.isSaved && asked.savedOver === undefined) {
    setAsked({ ...asked, savedOver: stored })
  }

  async function ask(value: NonNullable<Value>): Promise<void> {
    const own: Asked<Value> = { value, isSaved: false }
    setAsked(own)
    const isSaved = await change(value)
    setAsked((now) => {
      if (now !== own) return now
      return isSaved ? { ...own, isSaved } : null
    })
  }
  return { value: asked?.value ?? stored, ask }
}
