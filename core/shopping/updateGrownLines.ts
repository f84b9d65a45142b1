import { scaleRecipeAmount } from '../recipes/amounts/scaleRecipeAmount'
import type { Amount } from '../recipes/records/recordContents'
import { lineScale } from '../recipes/shown/lineScale'
import { isSameValue } from '../values/isSameValue'
import type { ShoppingWrite } from '../wire/payloads/shoppingChange'
import { amountInUnit, plainAmount } from './amountInUnit'
import type { ShoppingList, ShoppingSource } from './shoppingList'

type Need = { text: string; amount: Amount | null; scale: number }

type Change = { source: ShoppingSource; before: Need; after: Need }

/**
 * Unticks lines that now need more than was bought, and removes amounts that a person typed for less. If the need goes
 * back down, restores both from `before`, the list from before the person started changing the recipe.
 */
export function updateGrownLines(
  changes: readonly Change[],
  { before, list }: { before: ShoppingList; list: ShoppingList },
): ShoppingWrite[] {
  const grown = new Set(
    changes.flatMap((change) => (needsMore(change) ? change.source.lineId : [])),
  )
  const changed = new Set(changes.map(({ source }) => source.lineId))
  return before.lines.flatMap(({ id, tickedAt, amountByPerson }): ShoppingWrite[] => {
    const line = list.lines.find((one) => one.id === id)
    if (!line || !changed.has(id)) return []
    const isGrown = grown.has(id)
    const fields = {
      ...(tickedAt !== null && { tickedAt: isGrown ? null : tickedAt }),
      ...(amountByPerson !== null && { amountByPerson: isGrown ? null : amountByPerson }),
    }
    const isSame = isSameValue({ ...line, ...fields }, line)
    return isSame ? [] : [{ table: 'shopping_lines', op: 'upsert', id, fields }]
  })
}

export function needsMore({ before, after }: Pick<Change, 'before' | 'after'>): boolean {
  const [had, needed] = [before, after].map(({ text, amount, scale }) => {
    return amount && scaleRecipeAmount(amount, lineScale({ text, amount }, scale))
  })
  // "A pinch" is enough for any number of servings.
  if (!needed) return false
  if (isSameValue(before.amount, after.amount)) {
    return isLargerScale(after.scale, before.scale) && !isSameValue(had, needed)
  }
  const plain = had && plainAmount(had)
  const comparable = plain && amountInUnit(needed, plain.unit)
  return !comparable || comparable.value > plain.value
}

/**
 * Ignores tiny differences: devices store numbers with 15 digits, so a stored scale of 4/3 is
 * slightly smaller than 4/3.
 */
const isLargerScale = (scale: number, before: number) => scale > before * (1 + 1e-9)
