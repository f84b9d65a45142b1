import { typedAmount } from '@fendles/app/parts/recipes/typedAmount'
import { conventionOf } from '@fendles/core/recipes/amounts/amountUnits'
import { scaledWords } from '@fendles/core/recipes/amounts/scaledWords'
import { scaleRecipeAmount } from '@fendles/core/recipes/amounts/scaleRecipeAmount'
import type { Amount, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import type { IngredientRow } from '@fendles/core/recipes/shown/ingredientRows'
import { lineScaleOf } from '@fendles/core/recipes/shown/pageServings'
import type { OpenCook } from './cookSteps'

type Typed = { amount: string; name: string }

/**
 * The line of a recipe with what somebody typed over it while cooking; null if that is none. They type
 * what goes into this pot, and the recipe's line says what goes into the recipe as written.
 */
export function changedIngredient(
  cook: OpenCook,
  shown: Pick<IngredientRow, 'key' | 'amount' | 'name'>,
  { typed, locale }: { typed: Typed; locale: string },
): (IngredientLine & { id: string }) | null {
  const index = cook.recipe.ingredients.findIndex(({ id }) => id === shown.key)
  const line = cook.recipe.ingredients[index]
  const name = typed.name.trim()
  if (!line?.id || name === '') return null
  const isSameAmount = typed.amount.trim() === shown.amount.trim()
  const isSameName = name === shown.name
  if (isSameAmount && isSameName) return { ...line, id: line.id }

  const cups = line.amount.volumeConvention ?? conventionOf(cook.recipe.ingredients)
  const read = typedAmount(typed.amount, locale, cups)
  if (read.status === 'invalid') return null
  const scale = lineScaleOf(cook, cook.session.batchScale)(index)
  const amount = isSameAmount ? line.amount : asWritten(read.value, scale)
  // The words of the line may still hold its former amount, and those that are shown hold what is cooked.
  return {
    ...line,
    id: line.id,
    amount,
    text: scaledWords(name, 1 / scale, { text: name, amount }),
  }
}

function asWritten(cooked: Amount, scale: number): Amount {
  const written = scale === 1 ? null : scaleRecipeAmount(cooked, 1 / scale)
  return written ? { ...written, text: '' } : cooked
}
