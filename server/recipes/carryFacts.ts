import type { ThingId } from '@fendles/core/ids/recordId'
import { carriedFact } from '@fendles/core/recipes/nutrition/carriedFact'
import { ingredientFactId } from '@fendles/core/recipes/nutrition/ingredientFactId'
import { cookFoods } from '@fendles/core/recipes/reader/cookFoods'
import type { ReadyRecipe, VersionRecord } from '@fendles/core/recipes/reader/loadRecipe'
import type { SavedChange } from '@fendles/core/recipes/records/recordContents'
import { withSavedChanges } from '@fendles/core/recipes/records/savedChanges'
import { type Context, writeRecipeRecord } from './recipeRecords'

type Carrying = {
  from: ReadyRecipe
  to: VersionRecord
  /** The person's changes, as carried over to the new version. */
  changes: readonly SavedChange[]
}

/** Carries the foods and weights that the person entered over to a newer version of a recipe. */
export function carryFacts(
  context: Context,
  recipeId: ThingId,
  { from, to: { id: versionId, content }, changes }: Carrying,
): void {
  const to = { versionId, ingredients: withSavedChanges(content, changes).ingredients, changes }
  const { ingredients } = from.recipe
  for (const { ingredientId, evidence, measurement } of cookFoods(from)) {
    const before = ingredients.find(({ id }) => id === ingredientId)
    for (const fact of [evidence?.foodOrigin === 'person' && evidence, measurement]) {
      const carried = fact && carriedFact(fact, { before, to })
      if (!carried) continue
      writeRecipeRecord(context, recipeId, { id: ingredientFactId(carried), content: carried })
    }
  }
}
