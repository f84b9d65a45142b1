import { isSameValue } from '../../values/isSameValue'
import { savedFoodFor } from '../nutrition/foodEvidence'
import { liveRecordsOf } from '../records/liveRecords'
import type { FoodSnapshot, IngredientLine, IngredientMeasurement } from '../records/recordContents'
import { withSavedChanges } from '../records/savedChanges'
import { changesOf } from './guardedChange'
import type { ReadyRecipe } from './loadRecipe'

/**
 * For each ingredient, finds the food it was matched to (for its nutrition facts) and its measured
 * weight. Either is null if it is missing or outdated.
 */
export function cookFoods(loaded: ReadyRecipe): FoodSnapshot[] {
  const { id: versionId, original, state } = loaded
  const personalChanges = changesOf(loaded)
  const shownRecipe = { versionId, original, personalChanges }
  const foods = liveRecordsOf(state.records, 'nutrition_evidence')
  const weights = liveRecordsOf(state.records, 'ingredient_measurement')
  return loaded.recipe.ingredients.flatMap((ingredient) => {
    const { id: ingredientId } = ingredient
    if (ingredientId === null) return []
    const weight = weights.find(
      ({ content }) =>
        content.ingredientId === ingredientId && isWeightOfLine(content, ingredient, loaded),
    )
    return {
      ingredientId,
      evidence: savedFoodFor(ingredient, foods, shownRecipe)?.content ?? null,
      measurement: weight?.content ?? null,
    }
  })
}

/** Whether the ingredient is unchanged since it was weighed. Other ingredients may have changed. */
function isWeightOfLine(
  { sourceRevisionId, personalChanges, sessionChanges, ingredientId }: IngredientMeasurement,
  { text, amount }: IngredientLine,
  recipe: ReadyRecipe,
): boolean {
  if (sourceRevisionId !== recipe.id || sessionChanges.length > 0) return false
  // Some older recipes are shown as they were read again with better rules (`recipeRepairs.ts`). They need this check,
  // because `withSavedChanges` doesn't include such a repair.
  if (isSameValue(personalChanges, changesOf(recipe))) return true
  const weighed = withSavedChanges(recipe.original, personalChanges)
  const weighedLine = weighed.ingredients.find(({ id }) => id === ingredientId)
  return isSameValue([weighedLine?.text, weighedLine?.amount], [text, amount])
}
