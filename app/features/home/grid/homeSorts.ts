import { fendleSorts, sortSiblings } from '@fendles/app/parts/fendles/fendleSorts'
import { shelfSorts } from '@fendles/app/parts/things/shelfSorts'
import { compareTexts } from '@fendles/core/values/compareTexts'
import type { HomeView } from './homeViews'

/** In the order of the menu. The first one is the default. */
const homeSorts = {
  recent: 'Recently changed',
  quiet: 'Longest unchanged',
  'most-notes': fendleSorts['most-notes'],
  'fewest-notes': fendleSorts['fewest-notes'],
  az: fendleSorts.az,
  za: fendleSorts.za,
  mine: fendleSorts.mine,
} as const

export type HomeSort = keyof typeof homeSorts

export function sortsOf(view: HomeView): HomeSort[] {
  const sorts = Object.keys(homeSorts) as HomeSort[]
  // The library's tiles, one for each kind of thing, can't be sorted by hand.
  return view === 'library' ? sorts.filter((sort) => sort !== 'mine') : sorts
}

export function sortLabels(view: HomeView): Readonly<Record<HomeSort, string>> {
  return view === 'library' ? { ...homeSorts, ...shelfSorts } : homeSorts
}

export type SortedTile = {
  id: string
  name: string
  itemCount: number
  lastActivityAt: string | null
}

const storedSorts: Record<HomeSort, string> = {
  recent: storedSort('recently_changed', false),
  quiet: storedSort('recently_changed', true),
  'most-notes': storedSort('most_items', false),
  'fewest-notes': storedSort('most_items', true),
  az: storedSort('name_az', false),
  za: storedSort('name_az', true),
  mine: storedSort('manual', false),
}

function storedSort(option: string, reversed: boolean): string {
  return JSON.stringify({ v: 1, option, reversed })
}

export function writeHomeSort(sort: HomeSort): string {
  return storedSorts[sort]
}

export function readHomeSort(stored: string | null, view: HomeView): HomeSort {
  return sortsOf(view).find((sort) => storedSorts[sort] === stored) ?? 'recent'
}

/** `tiles` are in the person's own order. `recent` and `quiet` put tiles without activity last. */
export function sortTiles<Tile extends SortedTile>(
  tiles: readonly Tile[],
  sort: HomeSort,
): readonly Tile[] {
  if (sort !== 'recent' && sort !== 'quiet')
    return sortSiblings(tiles, sort, new Map(tiles.map(({ id, itemCount }) => [id, itemCount])))
  const newestFirst = tiles.toSorted((a, b) =>
    compareTexts(b.lastActivityAt ?? '', a.lastActivityAt ?? ''),
  )
  if (sort === 'recent') return newestFirst
  const changed = newestFirst.filter(({ lastActivityAt }) => lastActivityAt !== null)
  return [...changed.reverse(), ...newestFirst.slice(changed.length)]
}
