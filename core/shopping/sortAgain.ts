import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { PlanContext, ShoppingSource } from './shoppingList'

/** If the server hasn't sorted a line by then, assume the request was lost. */
const SORT_TIMEOUT_MS = 180_000

/** The first millisecond after the timeout. Null if the source isn't waiting to be sorted. */
export function sortOverdueAt({ sortState, clientUpdatedAt }: ShoppingSource): number | null {
  const since = Date.parse(clientUpdatedAt ?? '')
  return sortState === 'waiting' && !Number.isNaN(since) ? since + SORT_TIMEOUT_MS + 1 : null
}

/** `now` is null while offline. Then nothing is overdue, because nothing can be sorted. */
export function isSortOverdue(source: ShoppingSource, now: number | null): boolean {
  const overdueAt = sortOverdueAt(source)
  return now !== null && overdueAt !== null && now >= overdueAt
}

/** Asks the server again to sort lines that failed, got no answer or have no aisle. */
export function planSortAgain({ list, now }: PlanContext): ShoppingWrite[] {
  const aisles = new Set<string | null>(list.aisles.map(({ id }) => id))
  const withoutAisle = new Set(
    list.lines.filter(({ aisleId }) => !aisles.has(aisleId)).map(({ id }) => id),
  )
  return list.sources
    .filter(
      (source) =>
        source.sortState === 'failed' ||
        isSortOverdue(source, Date.parse(now)) ||
        (source.sortState === 'sorted' && withoutAisle.has(source.lineId)),
    )
    .map(({ id }) => ({
      table: 'shopping_sources',
      op: 'upsert',
      id,
      fields: { sortState: 'waiting' },
    }))
}
