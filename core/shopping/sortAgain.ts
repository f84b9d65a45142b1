import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { PlanContext, ShoppingSource } from './shoppingList'

/** What the server hasn't sorted by then, it has lost. */
const GIVE_UP_MS = 180_000

/** Whether a source has waited too long. Without a connection, `now` is null: nothing can sort it. */
export function isSortOverdue(source: ShoppingSource, now: number | null): boolean {
  if (now === null || source.sortState !== 'waiting') return false
  return now - Date.parse(source.clientUpdatedAt ?? '') > GIVE_UP_MS
}

/** Sends back to the server what it couldn't sort, or never did. */
export function planSortAgain({ list, now }: PlanContext): ShoppingWrite[] {
  const aisles = new Set<string | null>(list.aisles.map(({ id }) => id))
  const unfiled = new Set(
    list.lines.filter(({ aisleId }) => !aisles.has(aisleId)).map(({ id }) => id),
  )
  return list.sources
    .filter(
      (source) =>
        source.sortState === 'failed' ||
        isSortOverdue(source, Date.parse(now)) ||
        (source.sortState === 'sorted' && unfiled.has(source.lineId)),
    )
    .map(({ id }) => ({
      table: 'shopping_sources',
      op: 'upsert',
      id,
      fields: { sortState: 'waiting' },
    }))
}
