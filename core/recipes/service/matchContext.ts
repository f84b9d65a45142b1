import type { LoadedRecipe } from '../reader/loadRecipe'
import { recipeValuesEqual } from '../records/recipeValuesEqual'
import type { EquipmentLine, IngredientLine, StepLine } from '../records/recordContents'

/** What the server matches foods and pictures to. Servings aren't in it, so they may change meanwhile. */
type MatchContext = {
  /** Null for a recipe from before there were versions. */
  versionId: string | null
  title: string
  yield: number | null
  ingredients: IngredientLine[]
  equipment: EquipmentLine[]
  steps: StepLine[]
}

/** The recipe as it is shown; null while there is none. Server and phone both make it, and compare. */
export function matchContextOf(loaded: LoadedRecipe): MatchContext | null {
  if (loaded.status !== 'ready' && loaded.status !== 'legacy') return null
  const { title, yield: servings, ingredients, equipment, steps } = loaded.recipe
  const versionId = loaded.status === 'ready' ? loaded.id : null
  return { versionId, title, yield: servings, ingredients, equipment, steps }
}

/** Whether an answer is about the recipe as it stands here now. */
export function isMatchOf(loaded: LoadedRecipe, answered: unknown): boolean {
  const context = matchContextOf(loaded)
  return context !== null && recipeValuesEqual(context, answered)
}
