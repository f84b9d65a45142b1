import type { SeenRow, ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { ShoppingList } from './shoppingList'

/**
 * Lists the rows that a change affects, with the time when each was last changed. From these times, the server can tell
 * what other devices have changed since.
 */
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
  const connectedIds = new Set([
    ...ids,
    ...sources.flatMap(({ lineId, shoppingRecipeId }) => [lineId, shoppingRecipeId]),
  ])
  const isConnected = ({ id }: { id: string }) => connectedIds.has(id)
  return [
    ...list.recipes
      .filter(isConnected)
      .map(({ id, clientUpdatedAt, scale }) => ({ id, changedAt: clientUpdatedAt, scale })),
    ...list.lines
      .filter(isConnected)
      .map(({ id, clientUpdatedAt }) => ({ id, changedAt: clientUpdatedAt })),
    ...sources.map(({ id, clientUpdatedAt, lineId, amount }) => ({
      id,
      changedAt: clientUpdatedAt,
      lineId,
      amount,
    })),
  ]
}
