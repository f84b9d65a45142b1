import { compareTexts } from '../../values/compareTexts'
import type { Occurrence } from './recordContents'

/** `madeCount` also counts times that the recipe was made without a record, so without a date. */
export function recipeHistory<Cook extends Pick<Occurrence, 'occurredAt'>>(
  madeCount: number,
  cooks: readonly Cook[],
) {
  const total = Math.max(madeCount, cooks.length)
  return {
    total,
    withoutDate: total - cooks.length,
    newestFirst: cooks.toSorted((a, b) => compareTexts(b.occurredAt, a.occurredAt)),
  }
}
