import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import type { ShoppingList, ShoppingSource } from './shoppingList'

/** Removes sources, and the lines and recipes that have none left. */
export function removeSources(
  list: ShoppingList,
  removed: readonly ShoppingSource[],
): ShoppingWrite[] {
  const gone = new Set(removed.map(({ id }) => id))
  const remaining = list.sources.filter(({ id }) => !gone.has(id))
  const linesWithSources = new Set(remaining.map(({ lineId }) => lineId))
  const recipesWithSources = new Set(remaining.map(({ shoppingRecipeId }) => shoppingRecipeId))

  const lineIds = new Set(removed.map(({ lineId }) => lineId))
  const lines = list.lines.filter(({ id }) => lineIds.has(id))
  const recipeIds = new Set(removed.map(({ shoppingRecipeId }) => shoppingRecipeId))
  return [
    ...removed.map(({ id }) => deletion('shopping_sources', id)),
    ...lines.flatMap(({ id, amountByPerson }): ShoppingWrite[] => {
      if (!linesWithSources.has(id)) return [deletion('shopping_lines', id)]
      if (amountByPerson === null) return []
      // The amount was entered for all sources of the line, so it no longer applies.
      return [{ table: 'shopping_lines', op: 'upsert', id, fields: { amountByPerson: null } }]
    }),
    ...[...recipeIds].flatMap((id) =>
      id === null || recipesWithSources.has(id) ? [] : [deletion('shopping_recipes', id)],
    ),
  ]
}

export function deletion(table: ShoppingWrite['table'], id: string): ShoppingWrite {
  return { table, op: 'delete', id }
}
