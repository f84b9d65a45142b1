import { type KindCount, kindCountsRead } from '@fendles/client/reads/kindCounts'
import { libraryKinds } from '@fendles/core/things/libraryKinds'
import { type ReadResult, useRead } from '../../../base/library/useRead'
import type { SortedTile } from './homeSorts'

/** What the library face has a tile for. Tasks have a tab, and people aren't collected. */
const KINDS = [
  'recipe',
  'article_paper',
  'place',
  'book',
  'movie_tv',
  'product',
  'website',
  'event',
  'podcast',
] as const

type HomeKind = (typeof KINDS)[number]

export type KindTile = SortedTile & { id: HomeKind }

export function useHomeKinds(): ReadResult<KindTile[]> {
  return useRead(kindCountsRead(KINDS), tilesOf)
}

function tilesOf(counts: KindCount<HomeKind>[]): KindTile[] {
  return counts.map(({ kind, ...counted }) => ({
    id: kind,
    name: libraryKinds[kind].wording.many,
    ...counted,
  }))
}
