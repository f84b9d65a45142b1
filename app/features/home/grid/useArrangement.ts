import { useState } from 'react'
import { useLastReturn } from '../useLastReturn'
import { type Arrangement, arrangeTiles, rearrangementKey } from './arrangeTiles'
import type { HomeSort, SortedTile } from './homeSorts'

/** Returning to the app only rearranges the tiles if the person has been away for at least this long. */
const MIN_AWAY_MS = 60_000

/**
 * Keeps the tiles in place when a note is added. Rearranges them when the person changes the order
 * or returns to the app, and when a tile is added or removed.
 */
export function useArrangement(
  tiles: readonly SortedTile[],
  sort: HomeSort,
  { areCounted }: { areCounted: boolean },
): Arrangement {
  const backSince = useLastReturn({ awayMs: MIN_AWAY_MS })
  const key = JSON.stringify([sort, backSince.getTime(), rearrangementKey(tiles, sort)])
  const arrange = (before?: Arrangement) => ({
    key,
    areCounted,
    before,
    arrangement: arrangeTiles(tiles, sort, before),
  })
  const [latest, setLatest] = useState(() => arrange())
  if (latest.key === key && (latest.areCounted || !areCounted)) return latest.arrangement
  // Start from the last arrangement with complete counts. One without them may show the wrong
  // tiles, and `arrangeTiles` would tend to keep those.
  const next = arrange(latest.areCounted ? latest.arrangement : latest.before)
  setLatest(next)
  return next.arrangement
}
