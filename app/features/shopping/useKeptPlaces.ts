import { useEffect, useState } from 'react'

/** Long enough to tick the next one, too. */
const KEPT_MS = 1500

/**
 * What was just ticked stays where it is for a moment: if the next line came under the thumb at once,
 * a second tap would buy that.
 */
export function useKeptPlaces() {
  /** By the id of a line: whether it stood with those that are bought. */
  const [places, setPlaces] = useState<ReadonlyMap<string, boolean>>(new Map())
  useEffect(() => {
    if (places.size === 0) return
    const timer = setTimeout(() => setPlaces(new Map()), KEPT_MS)
    return () => clearTimeout(timer)
  }, [places])

  const keepPlace = (lineId: string, isBelow: boolean) =>
    setPlaces((before) => new Map([[lineId, isBelow], ...before]))
  return { places, keepPlace }
}
