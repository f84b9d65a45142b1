import { groupBy } from '../../values/groupBy'
import { isSameValue } from '../../values/isSameValue'
import type {
  IngredientLine,
  OlderChange,
  PersonalChange,
  RecipeChange,
  RecipeVersion,
  StepLine,
} from './recordContents'
import { textOnlyStep } from './textOnlyStep'

export type ComposedRecipe = Pick<
  RecipeVersion,
  | 'title'
  | 'yield'
  | 'yieldEstimated'
  | 'ingredients'
  | 'equipment'
  | 'steps'
  | 'notes'
  | 'statedNutrition'
>

type Target = PersonalChange['target']
type LineTarget = Extract<Target, { id: string }>
type OrderTarget = Extract<Target, { ids: string[] }>

/**
 * Applies the changes in order, so later ones win. Changes to the order of lines are applied at the
 * end, once all lines exist.
 */
export function composeRecipe(
  base: ComposedRecipe,
  changes: readonly RecipeChange[],
): ComposedRecipe {
  let recipe = composedFieldsOf(base)
  const orders: OrderTarget[] = []
  for (const change of changes) {
    if (change.kind === 'legacy_change') recipe = withOlderChange(recipe, change)
    else if ('ids' in change.target) orders.push(change.target)
    else recipe = withChange(recipe, change.target)
  }
  return orders.reduce(applyOrder, recipe)
}

function composedFieldsOf(base: ComposedRecipe): ComposedRecipe {
  const { title, ingredients, equipment, steps, notes, statedNutrition } = base
  const isEstimated = base.yieldEstimated && base.yield !== null
  return {
    title,
    yield: base.yield,
    yieldEstimated: isEstimated || undefined,
    ingredients,
    equipment,
    steps,
    statedNutrition,
    notes: notes?.length ? notes : undefined,
  }
}

function withChange(recipe: ComposedRecipe, target: Exclude<Target, OrderTarget>): ComposedRecipe {
  switch (target.type) {
    case 'title':
      return { ...recipe, title: target.value }
    case 'yield':
      return { ...recipe, yield: target.value, yieldEstimated: undefined }
    case 'ingredient':
      return {
        ...recipe,
        ingredients: withIngredient(recipe.ingredients, target),
        steps: withUpdatedUses(recipe, target),
      }
    case 'step':
      return { ...recipe, steps: withStep(recipe, target) }
    case 'equipment':
      return { ...recipe, equipment: withLine(recipe.equipment, target) }
  }
}

/** Removes the assigned food (`conceptId`) if the ingredient's text or preparation changes. */
function withIngredient(
  lines: IngredientLine[],
  { id, value }: Extract<LineTarget, { type: 'ingredient' }>,
): IngredientLine[] {
  const before = lines.find((line) => line.id === id)
  if (!value || !before) return withLine(lines, { id, value })
  const isSame = value.text === before.text && value.preparation === before.preparation
  return withLine(lines, { id, value: isSame ? value : { ...value, conceptId: null } })
}

/** Steps that use all of an ingredient also get the ingredient's new amount. */
function withUpdatedUses(
  { ingredients, steps }: ComposedRecipe,
  { id, value }: Extract<LineTarget, { type: 'ingredient' }>,
): StepLine[] {
  const before = ingredients.find((line) => line.id === id)
  if (!value || !before || isSameValue(value.amount, before.amount)) return steps
  return steps.map((step) => {
    const isWhole = ({ ingredientId, amount }: NonNullable<StepLine['ingredientUses']>[number]) =>
      ingredientId === id && amount !== null && isSameValue(amount, before.amount)
    if (!step.ingredientUses?.some(isWhole)) return step
    const uses = step.ingredientUses.map((use) =>
      isWhole(use) ? { ...use, amount: value.amount } : use,
    )
    return { ...step, ingredientUses: uses }
  })
}

/**
 * Ingredients that the step already uses keep their amounts. Added ones get their full amount from
 * the ingredient list, or null if their amount in `value` is null.
 */
function withStep(
  { ingredients, steps }: ComposedRecipe,
  { id, value }: Extract<LineTarget, { type: 'step' }>,
): StepLine[] {
  if (!value?.ingredientUses) return withLine(steps, { id, value })
  const uses = steps.find((step) => step.id === id)?.ingredientUses ?? []
  const ingredientUses = value.ingredientUses.map((use) => {
    const current = uses.find(({ ingredientId }) => ingredientId === use.ingredientId)
    const ingredient = use.amount && ingredients.find((line) => line.id === use.ingredientId)
    return { ...use, amount: (current ?? ingredient ?? use).amount }
  })
  return withLine(steps, { id, value: { ...value, ingredientUses } })
}

/** Deletes the line if `value` is null. */
function withLine<Line extends { id: string | null }>(
  lines: Line[],
  { id, value }: { id: string; value: Line | null },
): Line[] {
  const index = lines.findIndex((line) => line.id === id)
  const added = value ? [value] : []
  return index < 0 ? [...lines, ...added] : lines.toSpliced(index, 1, ...added)
}

function applyOrder(recipe: ComposedRecipe, { type, ids }: OrderTarget): ComposedRecipe {
  const ranks = new Map<string | null, number>(ids.map((id, rank) => [id, rank]))
  // Lines that aren't in the order come last.
  const rankOf = ({ id }: { id: string | null }) => ranks.get(id) ?? ids.length
  const sorted = <Line extends { id: string | null }>(lines: Line[]) =>
    lines.toSorted((a, b) => rankOf(a) - rankOf(b))
  switch (type) {
    case 'ingredient_order':
      return { ...recipe, ingredients: sorted(recipe.ingredients) }
    case 'step_order':
      return { ...recipe, steps: sorted(recipe.steps) }
    case 'equipment_order':
      return { ...recipe, equipment: sorted(recipe.equipment) }
  }
}

/** Older recipes had no line ids, so lines are matched by their text. */
function withOlderChange(recipe: ComposedRecipe, change: OlderChange): ComposedRecipe {
  const { ingredients, steps, servings } = change
  return {
    ...recipe,
    ingredients: ingredients
      ? olderIngredients(recipe.ingredients, ingredients)
      : recipe.ingredients,
    steps: steps ? olderSteps(recipe.steps, steps) : recipe.steps,
    yield: servings,
    yieldEstimated: undefined,
  }
}

function olderIngredients(
  lines: IngredientLine[],
  changed: NonNullable<OlderChange['ingredients']>,
): IngredientLine[] {
  const takeLine = linesByText(lines)
  return changed.map(({ text, qty, unit }) => {
    const line = takeLine(text)
    return {
      id: line?.id ?? null,
      text,
      amount: {
        value: qty ?? null,
        upperValue: null,
        unit: unit ?? null,
        text,
        volumeConvention: null,
      },
      preparation: line?.preparation ?? null,
      group: line?.group ?? null,
      optional: line?.optional ?? false,
      evidence: null,
    }
  })
}

function olderSteps(lines: StepLine[], changed: string[]): StepLine[] {
  const takeLine = linesByText(lines)
  return changed.map((text) => takeLine(text) ?? textOnlyStep(text))
}

/** Returns a function that finds a line by its text. Each line is returned only once. */
function linesByText<Line extends { text: string }>(lines: Line[]) {
  const remaining = groupBy(lines, ({ text }) => text)
  return (text: string): Line | undefined => remaining.get(text)?.shift()
}
