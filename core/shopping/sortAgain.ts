import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { PlanContext, ShoppingSource } from './shoppingList'

/** What the server hasn't sorted by then, it has lost. */
const GIVE_UP_MS = 180_000

/** When a source will have waited too long; null if it doesn't wait. */
export function sortOverdueAt({ sortState, clientUpdatedAt }: ShoppingSource): number | null {
  const since = Date.parse(clientUpdatedAt ?? '')
  return sortState === 'waiting' && !Number.isNaN(since) ? since + GIVE_UP_MS + 1 : null
}

/** Without a connection, `now` is null: nothing can sort it. */
export function isSortOverdue(source: ShoppingSource, now: number | null): boolean {
  const overdueAt = sortOverdueAt(source)
  return now !== null && overdueAt !== null && now >= overdueAt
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
