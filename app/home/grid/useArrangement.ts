import { useState } from 'react'
import { useBackSince } from '../useBackSince'
import { type Arrangement, arrangeTiles } from './arrangeTiles'
import type { HomeSort, SortedTile } from './homeSorts'

/** Someone who only looked something up finds the tiles as they were. */
const SHORT_WHILE_MS = 60_000

/**
 * Where the tiles stand. They keep their places while someone looks, however many notes come in:
 * only another sort, another tile or a return to the app arranges them anew.
 */
export function useArrangement(tiles: readonly SortedTile[], sort: HomeSort): Arrangement {
  const backSince = useBackSince({ awayMs: SHORT_WHILE_MS })
  const reason = [sort, backSince.getTime(), ...tiles.map(({ id }) => id).sort()].join()
  const [held, setHeld] = useState(() => ({ reason, places: arrangeTiles(tiles, sort) }))
  if (held.reason === reason) return held.places
  const places = arrangeTiles(tiles, sort, held.places)
  setHeld({ reason, places })
  return places
}
