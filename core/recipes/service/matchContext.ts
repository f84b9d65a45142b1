import type { LoadedRecipe } from '../reader/loadRecipe'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type { EquipmentLine, IngredientLine, StepLine } from '../records/recordContents'

/**
 * The parts of a recipe for which the server finds foods and pictures. The server returns them with its answer, and the
 * phone checks that the recipe hasn't changed since. The chosen servings aren't included, because they don't affect the
 * answer.
 */
type MatchContext = {
  /** Null for recipes without versions. */
  versionId: string | null
  title: string
  yield: number | null
  ingredients: IngredientLine[]
  equipment: EquipmentLine[]
  steps: StepLine[]
}

/** Null if there is no recipe to show. */
export function matchContextOf(loaded: LoadedRecipe): MatchContext | null {
  if (loaded.status !== 'ready' && loaded.status !== 'legacy') return null
  const { title, yield: servings, ingredients, equipment, steps } = loaded.recipe
  const versionId = loaded.status === 'ready' ? loaded.id : null
  return { versionId, title, yield: servings, ingredients, equipment, steps }
}

/** Whether the server's answer is still about the current recipe. */
export function isMatchOf(loaded: LoadedRecipe, answered: unknown): boolean {
  const context = matchContextOf(loaded)
  return context !== null && recipeValuesEqual(context, answered)
}
