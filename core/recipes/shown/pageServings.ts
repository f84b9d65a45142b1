import {
  recipeAmountCanBeMultiplied,
  recipeAmountIsOnlyWords,
  recipeAmountWordsHoldANumeral,
  recipeLineHoldsUnscalableQuantity,
} from '../amounts/amountQuestions'
import type { ReadyRecipe } from '../reader/loadRecipe'
import { wholeBatch } from '../records/recipeServings'
import type { IngredientLine, RecipeSelection } from '../records/recordContents'
import type { ShownRecipe } from './shownRecipe'

type PageServings = {
  /** Whether the amounts can be scaled. If the number of servings is known, the person can then change it. */
  adjustable: boolean
  servings: number | null
  scale: number
}

/** `chosen` is the number of servings that the person chose, until it is saved. */
export function pageServings(shown: ShownRecipe, chosen: number | null = null): PageServings {
  const made = shown.recipe.yield
  const recipeServings = made !== null && made > 0 ? made : null
  if (!amountsCanFollowServings(shown))
    return { adjustable: false, servings: recipeServings, scale: 1 }
  const selection = shown.status === 'ready' ? shown.selection : null
  if (recipeServings === null)
    return { adjustable: true, servings: null, scale: selection?.batchScale ?? 1 }
  const servings = chosen ?? selection?.cookingServings ?? recipeServings
  return { adjustable: true, servings, scale: servings / recipeServings }
}

/** The selection that the page shows. Its servings can differ from the saved ones if the amounts can't be scaled. */
export function pageSelection(recipe: ReadyRecipe): RecipeSelection {
  const selection = recipe.selection ?? wholeBatch(recipe.id, recipe.recipe.yield)
  const { adjustable, servings, scale } = pageServings(recipe)
  if (adjustable) return selection
  const { finishedWeight } = selection
  return {
    ...selection,
    cookingServings: servings,
    batchScale: scale,
    finishedWeight: finishedWeight?.batchScale === scale ? finishedWeight : null,
  }
}

/**
 * A recipe can be scaled even if some numbers can't, because the page marks these as "not scaled".
 * Words such as "a pinch" aren't marked, so each must be fine for any number of servings.
 */
function amountsCanFollowServings(shown: ShownRecipe): boolean {
  if (shown.status === 'legacy' && shown.recipe.unreadable) return false
  const { ingredients } = shown.recipe
  const canFollow = (line: IngredientLine) =>
    recipeAmountCanBeMultiplied(line.amount) && !recipeLineHoldsUnscalableQuantity(line)
  const hasFixedAmount = ingredients.some(recipeLineHoldsUnscalableQuantity)
  if (hasFixedAmount && !ingredients.some(canFollow)) return false
  const isFineInWords = wordsAreFine(shown)
  return ingredients.every(
    (line) =>
      !recipeAmountIsOnlyWords(line.amount) ||
      recipeAmountWordsHoldANumeral(line.amount) ||
      isFineInWords(line),
  )
}

/**
 * Whether words such as "a pinch" are fine for any number of servings. Older recipes may store real
 * amounts as words, so there only ingredients in `noAmountIngredientIds` are fine.
 */
function wordsAreFine(shown: ShownRecipe): (line: IngredientLine) => boolean {
  if (shown.status === 'legacy') return () => false
  if (shown.original.kind !== 'legacy_revision') return () => true
  const withoutAmount = shown.repair?.noAmountIngredientIds ?? []
  return ({ id }) => id !== null && withoutAmount.includes(id)
}
