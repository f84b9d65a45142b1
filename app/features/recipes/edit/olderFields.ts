import { recipeAmountWords } from '@fendles/core/recipes/amounts/amountText'
import { recipeValuesEqual } from '@fendles/core/recipes/records/recipeValuesEqual'
import { activeRows, type EditForm, type IngredientRow, isEdited } from './editForm'
import { ingredientLineOf } from './formLines'

/** All that a recipe without a version can hold, beside its name. */
type OlderFields = {
  servings: number | null
  ingredients: { text: string; qty?: number; unit?: string }[]
  steps: string[]
}

/** The recipe's attributes with what differs between the form and how it began. */
export function withOlderFields(
  attributes: Record<string, unknown>,
  { began, form, locale }: { began: EditForm; form: EditForm; locale: string },
): Record<string, unknown> {
  const [before, after] = [olderFieldsOf(began, locale), olderFieldsOf(form, locale)]
  const changed = { ...attributes }
  for (const field of ['servings', 'ingredients', 'steps'] as const) {
    if (recipeValuesEqual(before[field], after[field])) continue
    const value = after[field]
    const isEmpty = value === null || (Array.isArray(value) && value.length === 0)
    if (isEmpty) delete changed[field]
    else changed[field] = value
  }
  return changed
}

function olderFieldsOf(form: EditForm, locale: string): OlderFields {
  return {
    servings: form.servings,
    ingredients: activeRows(form.ingredients).map((row) => ingredientOf(row, locale)),
    steps: activeRows(form.steps).map((row) =>
      row.base && !isEdited(row, 'text') ? row.base.text : row.typed.text.trim(),
    ),
  }
}

function ingredientOf(row: IngredientRow, locale: string): OlderFields['ingredients'][number] {
  const { text, preparation, amount } = ingredientLineOf(row, locale)
  const isSaid = !preparation || text.toLowerCase().includes(preparation.toLowerCase())
  const line = isSaid ? text : `${text}, ${preparation}`
  const { value, upperValue, unit } = amount
  if (value !== null && upperValue === null) {
    return { text: line, qty: value, ...(unit && { unit }) }
  }
  const words = recipeAmountWords(amount.text).trim()
  return { text: words === '' || words === line.trim() ? line : `${words} ${line}` }
}
