import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { PlanContext, ShoppingList } from './shoppingList'

export type ListChange = { before: ShoppingList; writes: readonly ShoppingWrite[] }

export function planUndoRemoval(
  { before, writes }: ListChange,
  { list }: PlanContext,
): ShoppingWrite[] {
  const idsOnList = new Set([...list.recipes, ...list.lines, ...list.sources].map(({ id }) => id))
  const removed = new Set<string | null>(
    writes.flatMap(({ op, id }) => (op === 'delete' && !idsOnList.has(id) ? id : [])),
  )
  const sources = before.sources.filter(({ id }) => removed.has(id))
  // A restored source, such as an ingredient, also needs its line and recipe on the list.
  for (const { lineId, shoppingRecipeId } of sources) {
    for (const id of [lineId, shoppingRecipeId]) if (id && !idsOnList.has(id)) removed.add(id)
  }
  const isRemoved = ({ id }: { id: string }) => removed.has(id)
  return [
    ...before.recipes.filter(isRemoved).map(({ id, createdAt, clientUpdatedAt, ...fields }) => {
      return { table: 'shopping_recipes', op: 'upsert', id, fields } as const
    }),
    ...before.lines.filter(isRemoved).map(({ id, createdAt, clientUpdatedAt, ...fields }) => {
      return { table: 'shopping_lines', op: 'upsert', id, fields } as const
    }),
    ...sources.map(({ id, createdAt, clientUpdatedAt, ...fields }) => {
      return { table: 'shopping_sources', op: 'upsert', id, fields } as const
    }),
    ...restoreAmounts({ before, writes }, list),
  ]
}

/** Removing a source from a line clears the amount that a person entered. This restores it. */
function restoreAmounts({ before, writes }: ListChange, list: ShoppingList): ShoppingWrite[] {
  const changed = new Set(writes.flatMap(({ op, id }) => (op === 'upsert' ? id : [])))
  const withoutAmount = new Set(
    list.lines.filter(({ amountByPerson }) => amountByPerson === null).map(({ id }) => id),
  )
  return before.lines
    .filter(({ id, amountByPerson }) => amountByPerson && changed.has(id) && withoutAmount.has(id))
    .map(({ id, amountByPerson }) => {
      return { table: 'shopping_lines', op: 'upsert', id, fields: { amountByPerson } }
    })
}
