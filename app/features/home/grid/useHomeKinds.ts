import type { ReadResult } from '@fendles/app/base/library/useRead'
import type { ThingShelfKind } from '@fendles/app/parts/things/shelfNouns'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import type { SortedTile } from './homeSorts'

export type KindTile = SortedTile & { id: ThingShelfKind }

/** One tile for each kind that the library contains, except notes and tasks. */
export function useHomeKinds(): ReadResult<KindTile[]> {
  const { data: shelves, ...read } = useThingShelves()
  const data = shelves.map(({ kind, count, lastActivityAt }) => ({
    id: kind,
    name: libraryKinds[kind].wording.many,
    itemCount: count,
    lastActivityAt,
  }))
  return { ...read, data }
}
