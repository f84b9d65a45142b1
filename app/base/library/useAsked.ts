import { useState } from 'react'

type Asked<Value> = {
  value: Value
  isSaved: boolean
  /** What the library still had when that was saved. */
  savedOver?: Value
}

/**
 * What one counts on from: quick taps go by what the last one asked for, not by what the library has
 * by then. `change` says whether it was saved.
 */
export function useAsked<Value extends string | number | null>(
  stored: Value,
  change: (value: NonNullable<Value>) => Promise<boolean>,
) {
  const [asked, setAsked] = useState<Asked<Value> | null>(null)
  // Read again since, where another device may have set something else meanwhile.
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
