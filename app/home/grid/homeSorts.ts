import { compareTexts } from '@fendles/core/values/compareTexts'
import { browserSorts, sortSiblings } from '../../fendles/browser/browserSort'

/** In the order in which they are offered. The first holds until the person chooses. */
export const homeSorts = { recent: 'Recently changed', ...browserSorts } as const

export type HomeSort = keyof typeof homeSorts

export type SortedFendle = {
  id: string
  name: string
  noteCount: number
  lastActivityAt: string | null
}

export function homeSortOf(stored: string | null): HomeSort {
  return stored !== null && Object.hasOwn(homeSorts, stored) ? (stored as HomeSort) : 'recent'
}

/** Of fendles in the person's own order. Those where nothing ever happened come last. */
export function sortHomeFendles<Fendle extends SortedFendle>(
  fendles: readonly Fendle[],
  sort: HomeSort,
): readonly Fendle[] {
  if (sort === 'recent')
    return fendles.toSorted((a, b) => compareTexts(b.lastActivityAt ?? '', a.lastActivityAt ?? ''))
  return sortSiblings(fendles, sort, new Map(fendles.map(({ id, noteCount }) => [id, noteCount])))
}
