import { savedFoodFor } from '../nutrition/foodEvidence'
import { liveRecordsOf } from '../records/liveRecords'
import { ingredientMeasurementState } from '../records/recipeCookingVersion'
import type { FoodSnapshot, IngredientLine, PersonalChange } from '../records/recordContents'
import { changesOf } from './guardedChange'
import type { ReadyRecipe } from './loadRecipe'

/** The foods and weights that hold for a recipe as it is going to be cooked. */
export function cookFoods(
  loaded: ReadyRecipe,
  ingredients: readonly IngredientLine[],
  sessionChanges: readonly PersonalChange[],
): FoodSnapshot[] {
  const { id: versionId, original, state } = loaded
  const personalChanges = changesOf(loaded)
  const cooked = { sourceRevisionId: versionId, personalChanges, sessionChanges }
  const reading = { versionId, original, personalChanges, sessionChanges }
  const foods = liveRecordsOf(state.records, 'nutrition_evidence')
  const weights = liveRecordsOf(state.records, 'ingredient_measurement')
  return ingredients.flatMap((ingredient) => {
    const { id: ingredientId } = ingredient
    if (ingredientId === null) return []
    const weight = weights.find(
      ({ content }) =>
        content.ingredientId === ingredientId &&
        ingredientMeasurementState(content, cooked) === 'valid',
    )
    return {
      ingredientId,
      evidence: savedFoodFor(ingredient, foods, reading)?.content ?? null,
      measurement: weight?.content ?? null,
    }
  })
}
