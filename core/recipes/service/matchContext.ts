import type { LoadedRecipe } from '../reader/loadRecipe'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type { EquipmentLine, IngredientLine, StepLine } from '../records/recordContents'

/** What the server bases foods and pictures on. Leaves out the chosen servings, which may change in the meantime. */
type MatchContext = {
  /** Null for recipes without versions. */
  versionId: string | null
  title: string
  yield: number | null
  ingredients: IngredientLine[]
  equipment: EquipmentLine[]
  steps: StepLine[]
}

/**
 * The recipe as shown, or null if there is none. The server and the phone both compute this and compare the results.
 */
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
