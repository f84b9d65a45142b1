import { compareNames } from '@fendles/core/values/compareNames'
import { compareTexts } from '@fendles/core/values/compareTexts'

/** How the Fendles page can sort fendles, in display order. Home and the shelves offer some of these too. */
export const fendleSorts = {
  mine: 'Your order',
  az: 'A–Z',
  za: 'Z–A',
  'most-notes': 'Most notes',
  'fewest-notes': 'Fewest notes',
} as const

export type FendleSort = keyof typeof fendleSorts

type Named = { id: string; name: string }
type Counts = ReadonlyMap<string, number>

/**
 * `siblings` are in the person's own order. When sorting by notes, fendles whose notes haven't been counted yet come
 * last.
 */
export function sortSiblings<Fendle extends Named>(
  siblings: readonly Fendle[],
  sort: FendleSort,
  counts: Counts,
): readonly Fendle[] {
  if (sort === 'mine') return siblings
  const byName = (a: Fendle, b: Fendle) => compareNames(a.name, b.name)
  const byId = (a: Fendle, b: Fendle) => compareTexts(a.id, b.id)
  if (sort === 'az') return siblings.toSorted((a, b) => byName(a, b) || byId(a, b))
  if (sort === 'za') return siblings.toSorted((a, b) => byName(b, a) || byId(a, b))
  const direction = sort === 'most-notes' ? -1 : 1
  const byCount = (a: Fendle, b: Fendle) =>
    compareCounts(counts.get(a.id), counts.get(b.id), direction)
  return siblings.toSorted((a, b) => byCount(a, b) || byName(a, b) || byId(a, b))
}

function compareCounts(a: number | undefined, b: number | undefined, direction: 1 | -1): number {
  if (a === undefined || b === undefined) return Number(a === undefined) - Number(b === undefined)
  return direction * (a - b)
}
