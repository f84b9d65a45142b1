import { typedAmount } from '@fendles/app/parts/recipes/typedAmount'
import { conventionOf } from '@fendles/core/recipes/amounts/amountUnits'
import { findAmounts, scaleAmountsInText } from '@fendles/core/recipes/amounts/scaleAmountsInText'
import { scaleRecipeAmount } from '@fendles/core/recipes/amounts/scaleRecipeAmount'
import type { CookedRecipe } from '@fendles/core/recipes/reader/cookedRecipe'
import type { Amount, IngredientLine } from '@fendles/core/recipes/records/recordContents'
import {
  buildIngredients,
  type IngredientRow,
  ingredientNameOf,
  type RowOptions,
} from '@fendles/core/recipes/shown/ingredientRows'
import { lineScale } from '@fendles/core/recipes/shown/lineScale'
import { measuresBeside } from '@fendles/core/recipes/shown/preferWrittenMeasure'
import type { CookOptions } from './cookSteps'

type Typed = { amount: string; name: string }

/**
 * Returns an ingredient with the changes that somebody typed while cooking, or null if they aren't valid. The typed
 * amount is for the servings being cooked, so it is converted back to the recipe as written.
 */
export function changedIngredient(
  cook: CookedRecipe,
  shown: Pick<IngredientRow, 'key' | 'amount' | 'name'>,
  { typed, ...options }: CookOptions & { typed: Typed },
): (IngredientLine & { id: string }) | null {
  const line = cook.recipe.ingredients.find(({ id }) => id === shown.key)
  const typedName = typed.name.trim()
  if (!line?.id || typedName === '') return null
  const isSameAmount = typed.amount.trim() === shown.amount.trim()
  const isSameName = typedName === shown.name
  if (isSameAmount && isSameName) return { ...line, id: line.id }
  // The name may also contain the old amount, as in "flour (167 g)".
  const name = isSameName ? measuresBeside(typedName).name : typedName

  const { id } = line
  const { batchScale } = cook.session
  const nameInRecipe = (of: IngredientLine, scale: number) =>
    unscaledName(name, of, { scale, locale: options.locale })
  const scaleWith = (amount: Amount) => lineScale({ ...line, text: name, amount }, batchScale)
  const renamed = { ...line, id, text: nameInRecipe(line, scaleWith(line.amount)) }
  const recipe = { ...cook.recipe, ingredients: [renamed] }
  const row = buildIngredients({ ...cook, recipe }, { ...options, scale: batchScale }).at(-1)
  // If only the name was changed, keep the recipe's amount, unless the new name makes the amount
  // look different. For example, "1 stick" is only shown in grams for butter.
  if (isSameAmount && row?.kind === 'ingredient' && row.amount === shown.amount) return renamed

  const cups = line.amount.volumeConvention ?? conventionOf(cook.recipe.ingredients)
  const read = typedAmount(typed.amount, options.locale, cups)
  if (read.status === 'invalid') return null
  const scale = scaleWith(read.value)
  const amount = amountInRecipe(read.value, scale)
  return { ...line, id, amount, text: nameInRecipe({ ...line, amount }, scale) }
}

function amountInRecipe(cooked: Amount, scale: number): Amount {
  const written = scale === 1 ? null : scaleRecipeAmount(cooked, 1 / scale)
  return written ? { ...written, text: '' } : cooked
}

/**
 * Converts amounts inside a name, such as "flour (300 g)", back to the recipe as written. Amounts that the person
 * didn't change are copied from the recipe, because dividing them would round them again.
 */
function unscaledName(
  typed: string,
  line: IngredientLine,
  { scale, locale }: Pick<RowOptions, 'scale' | 'locale'>,
): string {
  const divided = (text: string) =>
    scaleAmountsInText(text, { scale: 1 / scale, locale }, { text: typed, amount: line.amount })
  const name = ingredientNameOf(line)
  let words = ''
  let rest = typed
  for (const { start, end, scaled } of findAmounts(name, line)) {
    const shown = scaled(scale, locale)
    const [before = '', ...after] = rest.split(shown)
    if (after.length === 0) continue
    words += divided(before) + name.slice(start, end)
    rest = after.join(shown)
  }
  return words + divided(rest)
}
