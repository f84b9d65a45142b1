import type { SeenRow, ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { ShoppingList } from './shoppingList'

/** What the person saw of the rows that a change is about, and of all that feeds them. */
export function seenRows(list: ShoppingList, writes: readonly ShoppingWrite[]): SeenRow[] {
  const ids = new Set<string | null | undefined>(
    writes.flatMap((write) => [
      write.id,
      ...(write.table === 'shopping_sources' && write.op === 'upsert'
        ? [write.fields.shoppingRecipeId]
        : []),
    ]),
  )
  const sources = list.sources.filter(
    ({ id, lineId, shoppingRecipeId }) =>
      ids.has(id) || ids.has(lineId) || ids.has(shoppingRecipeId),
  )
  return [
    ...[...list.recipes, ...list.lines]
      .filter(({ id }) => ids.has(id))
      .map(({ id, clientUpdatedAt }) => ({ id, changedAt: clientUpdatedAt })),
    ...sources.map(({ id, clientUpdatedAt, lineId }) => ({
      id,
      changedAt: clientUpdatedAt,
      lineId,
    })),
  ]
}
