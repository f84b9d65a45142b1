import { isSameValue } from '../../values/isSameValue'
import type { LoadedRecipe } from '../reader/loadRecipe'
import type { EquipmentLine, IngredientLine, StepLine } from '../records/recordContents'
import { isShown } from '../shown/shownRecipe'

/**
 * The recipe as it was when the server looked up its foods and pictures. The server's answer includes it, so that the
 * phone can check whether the recipe has changed since.
 */
type MatchContext = {
  /** Null for recipes without versions. */
  versionId: string | null
  title: string
  /** The servings that the recipe makes, not those that the person has chosen. */
  yield: number | null
  ingredients: IngredientLine[]
  equipment: EquipmentLine[]
  steps: StepLine[]
}

/** Null if there is no recipe to show. */
export function matchContextOf(loaded: LoadedRecipe): MatchContext | null {
  if (!isShown(loaded)) return null
  const { title, yield: servings, ingredients, equipment, steps } = loaded.recipe
  const versionId = loaded.status === 'ready' ? loaded.id : null
  return { versionId, title, yield: servings, ingredients, equipment, steps }
}

/** Whether the server's answer is still about the current recipe. */
export function isMatchOf(loaded: LoadedRecipe, answered: unknown): boolean {
  const context = matchContextOf(loaded)
  return context !== null && isSameValue(context, answered)
}
