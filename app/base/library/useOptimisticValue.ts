import { useState } from 'react'

type PendingValue<Value> = {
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
  const [pending, setPending] = useState<PendingValue<Value> | null>(null)
  // Whether the library was read again after the save. It then contains this value, or a newer one from another device.
  const isRead = stored === pending?.value || stored !== (pending?.savedOver ?? stored)
  if (pending?.isSaved && isRead) setPending(null)
  else if (pending?.isSaved && pending.savedOver === undefined) {
    setPending({ ...pending, savedOver: stored })
  }

  async function ask(value: NonNullable<Value>): Promise<void> {
    const own: PendingValue<Value> = { value, isSaved: false }
    setPending(own)
    const isSaved = await change(value)
    setPending((now) => {
      if (now !== own) return now
      return isSaved ? { ...own, isSaved } : null
    })
  }
  return { value: pending?.value ?? stored, ask }
}
