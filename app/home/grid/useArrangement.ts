import { useState } from 'react'
import { useBackSince } from '../useBackSince'
import { type Arrangement, arrangeFendles } from './arrangeFendles'
import type { HomeSort } from './homeSorts'
import type { HomeFendle } from './useHomeFendles'

/** Someone who only looked something up finds the tiles as they were. */
const SHORT_WHILE_MS = 60_000

/**
 * Where the tiles stand. They keep their places while someone looks, however many notes come in:
 * only another sort, another fendle or a return to the app arranges them anew.
 */
export function useArrangement(fendles: readonly HomeFendle[], sort: HomeSort): Arrangement {
  const backSince = useBackSince({ awayMs: SHORT_WHILE_MS })
  const reason = [sort, backSince.getTime(), ...fendles.map(({ id }) => id).sort()].join()
  const [held, setHeld] = useState(() => ({ reason, places: arrangeFendles(fendles, sort) }))
  if (held.reason === reason) return held.places
  const places = arrangeFendles(fendles, sort, held.places)
  setHeld({ reason, places })
  return places
}
