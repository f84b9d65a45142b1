import { useState } from 'react'

type PendingValue<Value> = {
  value: Value
  isSaved: boolean
  /** The value that was stored before this save. */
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
  // Whether `stored` already contains the saved value, or a newer one from another device.
  const hasArrived = stored === pending?.value || stored !== (pending?.savedOver ?? stored)
  if (pending?.isSaved && hasArrived) setPending(null)
  else if (pending?.isSaved && pending.savedOver === undefined) {
    setPending({ ...pending, savedOver: stored })
  }

  async function setValue(value: NonNullable<Value>): Promise<void> {
    const edit: PendingValue<Value> = { value, isSaved: false }
    setPending(edit)
    const isSaved = await change(value)
    setPending((current) => {
      if (current !== edit) return current
      return isSaved ? { ...edit, isSaved } : null
    })
  }
  return { value: pending?.value ?? stored, setValue }
}
