import { useState } from 'react'
import { useLastReturn } from '../useLastReturn'
import { type Arrangement, arrangeTiles, chosenOrder } from './arrangeTiles'
import type { HomeSort, SortedTile } from './homeSorts'

/** After a shorter absence from the app, the tiles are still where they were. */
const MIN_AWAY_MS = 60_000

/**
 * The positions of the tiles. New notes don't move them while the person looks at the screen. They are only
 * rearranged if the person changes the order, a tile is added or removed, or the person returns to the app.
 */
export function useArrangement(
  tiles: readonly SortedTile[],
  sort: HomeSort,
  { areCounted }: { areCounted: boolean },
): Arrangement {
  const backSince = useLastReturn({ awayMs: MIN_AWAY_MS })
  const reason = JSON.stringify([sort, backSince.getTime(), chosenOrder(tiles, sort)])
  const arrange = (before?: Arrangement) => ({
    reason,
    areCounted,
    before,
    places: arrangeTiles(tiles, sort, before),
  })
  const [arrangement, setArrangement] = useState(() => arrange())
  // A new tile appears before its notes have been counted. Its position is only final after that.
  if (arrangement.reason === reason && (arrangement.areCounted || !areCounted))
    return arrangement.places
  const next = arrange(arrangement.areCounted ? arrangement.places : arrangement.before)
  setArrangement(next)
  return next.places
}
