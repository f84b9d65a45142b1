import { scaleRecipeAmount } from '../recipes/amounts/scaleRecipeAmount'
import { recipeValuesEqual } from '../recipes/records/recipeValuesEqual'
import type { Amount } from '../recipes/records/recordContents'
import { lineScale } from '../recipes/shown/lineScale'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import { amountInUnit, plainAmount } from './amountInUnit'
import { isLargerScale } from './isLargerScale'
import type { ShoppingList, ShoppingSource } from './shoppingList'

type Need = { text: string; amount: Amount | null; scale: number }

type Change = { source: ShoppingSource; before: Need; after: Need }

/**
 * Unticks lines that now need more than was bought. If the amount goes back down, restores their
 * ticks from `before`, the list from before the person started changing the recipe.
 */
export function updateTicks(
  changes: readonly Change[],
  { before, list }: { before: ShoppingList; list: ShoppingList },
): ShoppingWrite[] {
  const grown = new Set(
    changes.flatMap((change) => (needsMore(change) ? change.source.lineId : [])),
  )
  const changed = new Set(changes.map(({ source }) => source.lineId))
  return before.lines.flatMap(({ id, tickedAt: tickedBefore, amountByPerson }): ShoppingWrite[] => {
    if (tickedBefore === null || amountByPerson !== null || !changed.has(id)) return []
    const tickedAt = grown.has(id) ? null : tickedBefore
    const isSame = list.lines.every((line) => line.id !== id || line.tickedAt === tickedAt)
    return isSame ? [] : [{ table: 'shopping_lines', op: 'upsert', id, fields: { tickedAt } }]
  })
}

export function needsMore({ before, after }: Pick<Change, 'before' | 'after'>): boolean {
  const [had, needed] = [before, after].map(({ text, amount, scale }) => {
    return amount && scaleRecipeAmount(amount, lineScale({ text, amount }, scale))
  })
  // "A pinch" is enough for any number of servings.
  if (!needed) return false
  if (recipeValuesEqual(before.amount, after.amount)) {
    return isLargerScale(after.scale, before.scale) && !recipeValuesEqual(had, needed)
  }
  const plain = had && plainAmount(had)
  const comparable = plain && amountInUnit(needed, plain.unit)
  return !comparable || comparable.value > plain.value
}
