import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { PlanContext, ShoppingList } from './shoppingList'

/** Brings back what was on the list `before` and isn't any more. */
export function planPutBack(before: ShoppingList, { list }: PlanContext): ShoppingWrite[] {
  const isThere = new Set([...list.recipes, ...list.lines, ...list.sources].map(({ id }) => id))
  const gone = <Row extends { id: string }>(rows: readonly Row[]) =>
    rows.filter(({ id }) => !isThere.has(id))
  return [
    ...gone(before.recipes).map(({ id, createdAt, clientUpdatedAt, ...fields }) => {
      return { table: 'shopping_recipes', op: 'upsert', id, fields } as const
    }),
    ...gone(before.lines).map(({ id, createdAt, clientUpdatedAt, ...fields }) => {
      return { table: 'shopping_lines', op: 'upsert', id, fields } as const
    }),
    ...gone(before.sources).map(({ id, createdAt, clientUpdatedAt, ...fields }) => {
      return { table: 'shopping_sources', op: 'upsert', id, fields } as const
    }),
  ]
}
