import { isSameValue } from '../../values/isSameValue'
import { startWithCapital } from '../../values/startWithCapital'
import { SEPARATOR } from '../../wording/typography'
import { conventionOf } from '../amounts/amountUnits'
import { onlyScaleOf } from '../amounts/bareHeats'
import { NOT_SCALED } from '../amounts/scaleAmountsInText'
import { type CountedFood, countedFood } from '../amounts/stepAmounts'
import { type StepTextPart, stepTextParts } from '../amounts/stepTextParts'
import { usesPartOfFood } from '../amounts/usesPartOfFood'
import type { IngredientLine, StepLine } from '../records/recordContents'
import { ingredientNameOf, type RowOptions, saysHowMuch, withCount } from './ingredientRows'
import { lineScale } from './lineScale'
import { preferWrittenMeasure } from './preferWrittenMeasure'
import { NO_AMOUNT, showAmount } from './shownAmount'
import type { ShownRecipe } from './shownRecipe'

/**
 * Caches the foods of each ingredient list. Changing the servings renders all steps, which took three times as long
 * without this.
 */
const knownFoods = new WeakMap<readonly IngredientLine[], readonly CountedFood[]>()

export function stepPartsOf(
  shown: ShownRecipe,
  { text, measures }: StepLine,
  options: RowOptions,
): StepTextPart[] {
  const [first, ...rest] = stepTextParts(text, measures, {
    ...options,
    foods: () => foodsOf(shown),
    volumeConvention: conventionOf(shown.recipe.ingredients),
    heatScale: () => onlyScaleOf(shown.recipe.steps.flatMap((step) => step.measures ?? [])),
  })
  if (!first) return []
  return first.from === null
    ? [{ ...first, text: startWithCapital(first.text) }, ...rest]
    : [first, ...rest]
}

/** Includes the original names of ingredients that somebody changed, because the steps still use them. */
function foodsOf(shown: ShownRecipe): readonly CountedFood[] {
  const { ingredients } = shown.recipe
  const known = knownFoods.get(ingredients)
  if (known) return known
  const foods = ingredients.map((line) => {
    const food = countedFood(ingredientNameOf(line), line.amount)
    const original = asInSource(shown, line)
    if (original === line) return food
    const { names } = countedFood(ingredientNameOf(original), original.amount)
    return { ...food, names: [...food.names, ...names] }
  })
  knownFoods.set(ingredients, foods)
  return foods
}

function asInSource(shown: ShownRecipe, line: IngredientLine): IngredientLine {
  const before = shown.status === 'ready' ? shown.original.ingredients : []
  return before.find(({ id }) => id === line.id) ?? line
}

export type StepAmount = {
  /** The id of the ingredient's use in the step, for ticking it off. */
  useId: string
  ingredientId: string
  /** Empty if it isn't known how much the step uses. Words such as "a pinch" are in `name`. */
  amount: string
  name: string
}

export function stepIngredientsOf(
  shown: ShownRecipe,
  step: StepLine,
  options: RowOptions,
): StepAmount[] {
  const { ingredients } = shown.recipe
  return (step.ingredientUses ?? []).flatMap(({ id: useId, ingredientId, amount }) => {
    const index = ingredients.findIndex(({ id }) => id === ingredientId)
    const line = ingredients[index]
    if (!line) return []
    const scale = lineScale(line, options.scale)
    const { names = [] } = foodsOf(shown)[index] ?? {}
    const usesOnlyPart =
      isSameValue(amount, line.amount) &&
      usesPartOfFood(step.text, { names, all: asInSource(shown, line).amount })
    const words = usedAmount(line, usesOnlyPart ? null : amount, { ...options, scale })
    const name = scale === options.scale ? words.name : `${words.name}, ${NOT_SCALED}`
    return { useId, ingredientId, amount: words.amount, name }
  })
}

/** "200 g Flour · 2 Eggs". Empty if it isn't known what the step uses. */
export function amountsLineOf(shown: ShownRecipe, step: StepLine, options: RowOptions): string {
  const used = stepIngredientsOf(shown, step, options)
  return used
    .map(({ amount, name }) => stepAmountText({ amount, name: startWithCapital(name) }))
    .join(SEPARATOR)
}

export function stepAmountText({ amount, name }: Pick<StepAmount, 'amount' | 'name'>): string {
  return [amount, name].filter((word) => word !== '').join(' ')
}

function usedAmount(
  written: IngredientLine,
  taken: IngredientLine['amount'] | null,
  options: RowOptions,
): Pick<StepAmount, 'amount' | 'name'> {
  const isAll = isSameValue(taken, written.amount)
  const line = isAll ? preferWrittenMeasure(written, options.units) : written
  const used = isAll ? line.amount : taken
  const shown = used ? showAmount(used, { ...options, name: line.text }) : NO_AMOUNT
  const fullName = ingredientNameOf(line, {
    scale: options.scale * shareOf(line, used),
    locale: options.locale,
  })
  // Remove amounts such as "(280 g)" from the name, because they refer to all of the ingredient.
  const name = used ? fullName : fullName.replace(/\s*\([^()]*\d[^()]*\)/g, '')
  const words = withCount({ amount: shown.text, name }, shown.count)
  const isOnlyWords = used !== null && words.amount !== '' && !saysHowMuch(used)
  if (isOnlyWords && words.name !== '') {
    return { amount: '', name: `${words.name}, ${words.amount}` }
  }
  return words
}

function shareOf({ amount }: IngredientLine, used: IngredientLine['amount'] | null): number {
  if (!used?.value || !amount.value || used.unit !== amount.unit) return 1
  return used.value / amount.value
}
