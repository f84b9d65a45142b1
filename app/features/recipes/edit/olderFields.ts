import { recipeAmountWords } from '@fendles/core/recipes/amounts/amountText'
import { holdsNumeral } from '@fendles/core/recipes/amounts/writtenNumbers'
import type { IngredientLine, VolumeConvention } from '@fendles/core/recipes/records/recordContents'
import { isSameValue } from '@fendles/core/values/isSameValue'
import { activeRows, type EditForm, isEdited } from './editForm'
import { ingredientLineOf } from './formLines'

/** Recipes without versions store these fields in their attributes. */
type OlderFields = {
  servings: number | null
  ingredients: OlderIngredient[]
  steps: string[]
}

type OlderIngredient = {
  text: string
  qty?: number
  unit?: string
  volumeConvention?: VolumeConvention
}

type Edited = {
  initialForm: EditForm
  form: EditForm
  /** The saved ingredients. Rows that the person didn't edit are saved exactly like this. */
  ingredients: readonly IngredientLine[]
  locale: string
}

export function withOlderFields(
  attributes: Record<string, unknown>,
  { initialForm, form, ...edited }: Edited,
): Record<string, unknown> {
  const [before, after] = [olderFieldsOf(initialForm, edited), olderFieldsOf(form, edited)]
  const changed = { ...attributes }
  for (const field of ['servings', 'ingredients', 'steps'] as const) {
    if (isSameValue(before[field], after[field])) continue
    const value = after[field]
    const isEmpty = value === null || (Array.isArray(value) && value.length === 0)
    if (isEmpty) delete changed[field]
    else changed[field] = value
  }
  return changed
}

function olderFieldsOf(
  form: EditForm,
  { ingredients, locale }: Pick<Edited, 'ingredients' | 'locale'>,
): OlderFields {
  return {
    servings: form.servings,
    ingredients: activeRows(form.ingredients).map((row) => {
      const isAsSaved = isSameValue(row.initial, row.typed)
      const saved = isAsSaved ? ingredients.find(({ id }) => id === row.id) : undefined
      return ingredientOf(saved ?? ingredientLineOf(row, locale, form.volumeConvention))
    }),
    steps: activeRows(form.steps).map((row) =>
      row.base && !isEdited(row, 'text') ? row.base.text : row.typed.text.trim(),
    ),
  }
}

function ingredientOf({ text, preparation, amount }: IngredientLine): OlderIngredient {
  const isInText = !preparation || text.toLowerCase().includes(preparation.toLowerCase())
  const line = isInText ? text : `${text}, ${preparation}`
  const { value, upperValue, unit, volumeConvention, expression } = amount
  if (value !== null && upperValue === null && !expression) {
    return {
      text: line,
      qty: value,
      ...(unit && { unit }),
      ...(unit && volumeConvention && { volumeConvention }),
    }
  }
  const words = recipeAmountWords(amount.text).trim()
  if (words === '' || words === line.trim()) return { text: line }
  // Words without a number go last ("salt, to taste"), so that the shopping list finds the name.
  return { text: holdsNumeral(words) ? `${words} ${line}` : `${line}, ${words}` }
}
