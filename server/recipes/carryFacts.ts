import type { ThingId } from '@fendles/core/ids/recordId'
import { changesOfIngredient, isSameFood } from '@fendles/core/recipes/nutrition/foodEvidence'
import { ingredientFactId } from '@fendles/core/recipes/nutrition/ingredientFactId'
import { cookFoods } from '@fendles/core/recipes/reader/cookFoods'
import type { ReadyRecipe, VersionRecord } from '@fendles/core/recipes/reader/loadRecipe'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { recipeCookingVersion } from '@fendles/core/recipes/records/recipeCookingVersion'
import { recipeValuesEqual } from '@fendles/core/recipes/records/recipeValuesEqual'
import type {
  IngredientMeasurement,
  NutritionEvidence,
  SavedChange,
} from '@fendles/core/recipes/records/recordContents'
import { type Context, writeRecipeRecord } from './recipeRecords'

type Carrying = {
  from: ReadyRecipe
  to: VersionRecord
  /** The person's changes, as carried over to the new version. */
  changes: readonly SavedChange[]
}

/**
 * Carries the foods and weights that the person entered over to a newer version of a recipe. A food stays with its
 * ingredient until that is renamed, a weight until its amount changes too.
 */
export function carryFacts(
  context: Context,
  recipeId: ThingId,
  { from, to, changes }: Carrying,
): void {
  const after = composeRecipe(
    to.content,
    changes.map(({ content }) => content),
  )
  const save = (content: NutritionEvidence | IngredientMeasurement) =>
    writeRecipeRecord(context, recipeId, { id: ingredientFactId(content), content })

  const { ingredients } = from.recipe
  for (const { ingredientId, evidence, measurement } of cookFoods(from, ingredients, [])) {
    const before = ingredients.find(({ id }) => id === ingredientId)
    const line = after.ingredients.find(({ id }) => id === ingredientId)
    if (!before || !line) continue
    const { text, amount } = line
    if (evidence?.foodOrigin === 'person' && isSameFood(before, line)) {
      const personalChanges = changesOfIngredient(changes, ingredientId)
      save({ ...evidence, sourceRevisionId: to.id, personalChanges, amount })
    }
    if (measurement && recipeValuesEqual([before.text, before.amount], [text, amount])) {
      const weighed = { ...measurement, sourceRevisionId: to.id, personalChanges: [...changes] }
      save({ ...weighed, recipeVersion: recipeCookingVersion(weighed) })
    }
  }
}
