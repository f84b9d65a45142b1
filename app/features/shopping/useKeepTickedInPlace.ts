import { useEffect, useState } from 'react'

/** Ticked lines move this long after the last tick. Long enough to tick the next line too. */
const KEEP_MS = 1500

/**
 * Keeps a ticked line in its place for a moment. If the next line moved up immediately, a second tap would tick that
 * one by mistake.
 */
export function useKeepTickedInPlace() {
  /** For each line tapped a moment ago, whether it was among the bought lines before the first tap. */
  const [shownBelow, setShownBelow] = useState<ReadonlyMap<string, boolean>>(new Map())
  useEffect(() => {
    if (shownBelow.size === 0) return
    const timer = setTimeout(() => setShownBelow(new Map()), KEEP_MS)
    return () => clearTimeout(timer)
  }, [shownBelow])

  // An older entry wins, so that a second tap, which unticks the line again, doesn't move it either.
  const keepPlace = (lineId: string, isBelow: boolean) =>
    setShownBelow((before) => new Map([[lineId, isBelow], ...before]))
  return { shownBelow, keepPlace }
}
