import { useState } from 'react'
import { useBackSince } from '../useBackSince'
import { type Arrangement, arrangeTiles, chosenOrder } from './arrangeTiles'
import type { HomeSort, SortedTile } from './homeSorts'

/** Someone who only looked something up finds the tiles as they were. */
const SHORT_WHILE_MS = 60_000

/**
 * Where the tiles stand. They keep their places while someone looks, however many notes come in:
 * only the person, another tile or a return to the app arranges them anew.
 */
export function useArrangement(
  tiles: readonly SortedTile[],
  sort: HomeSort,
  { areCounted }: { areCounted: boolean },
): Arrangement {
  const backSince = useBackSince({ awayMs: SHORT_WHILE_MS })
  const reason = JSON.stringify([sort, backSince.getTime(), chosenOrder(tiles, sort)])
  const arrange = (before?: Arrangement) => ({
    reason,
    areCounted,
    before,
    places: arrangeTiles(tiles, sort, before),
  })
  const [held, setHeld] = useState(() => arrange())
  // Another tile is there before its notes are counted. Until then, its place is a guess.
  if (held.reason === reason && (held.areCounted || !areCounted)) return held.places
  const next = arrange(held.areCounted ? held.places : held.before)
  setHeld(next)
  return next.places
}
