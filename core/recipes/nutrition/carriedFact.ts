import { isSameValue } from '../../values/isSameValue'
import { recipeCookingVersion } from '../records/recipeCookingVersion'
import type {
  IngredientLine,
  IngredientMeasurement,
  NutritionEvidence,
  SavedChange,
} from '../records/recordContents'
import { changesOfIngredient, isSameFood } from './foodEvidence'

type Carrying = {
  /** The ingredient when the person entered its food or weight. */
  before: IngredientLine | undefined
  /** The newer version of the recipe, with the person's changes to it. */
  to: {
    versionId: string
    ingredients: readonly IngredientLine[]
    /** Oldest first. */
    changes: readonly SavedChange[]
  }
}

/**
 * An ingredient's food or weight, as applied to a newer version of the recipe. Null if it no longer applies: a food stays
 * with its ingredient until that is renamed, a weight until its amount changes too.
 */
export function carriedFact(
  fact: NutritionEvidence | IngredientMeasurement,
  { before, to: { versionId: sourceRevisionId, ingredients, changes } }: Carrying,
): NutritionEvidence | IngredientMeasurement | null {
  const { ingredientId } = fact
  const after = ingredients.find(({ id }) => id === ingredientId)
  if (!before || !after) return null
  const { text, amount } = after
  if (fact.kind === 'nutrition_evidence') {
    if (!isSameFood(before, after)) return null
    const personalChanges = changesOfIngredient(changes, ingredientId)
    return { ...fact, sourceRevisionId, personalChanges, amount }
  }
  if (!isSameValue([before.text, before.amount], [text, amount])) return null
  const weighed = { ...fact, sourceRevisionId, personalChanges: [...changes] }
  return { ...weighed, recipeVersion: recipeCookingVersion(weighed) }
}
