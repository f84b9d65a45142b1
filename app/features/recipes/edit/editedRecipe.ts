import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { readOlderIngredient } from '@fendles/core/recipes/older/olderIngredient'
import type { RecipeDraft } from '@fendles/core/recipes/reader/drafts'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { IngredientLine } from '@fendles/core/recipes/records/recordContents'
import { type EditForm, formFromRecipe, recipeForEdit } from './editForm'
import type { SeenVersion } from './planDraftChanges'

export type EditedRecipe = { form: EditForm } & (
  | { kind: 'version'; version: SeenVersion }
  /** A recipe without versions, which has no equipment or step durations. */
  | { kind: 'older'; ingredients: readonly IngredientLine[] }
  /** Only the name can be edited, because the other fields can't be read. */
  | { kind: 'name' }
)

export function editedRecipe(
  recipe: LoadedRecipe,
  opened: {
    name: string
    draft: RecipeDraft | null
    locale: string
    /** Decides whether cups and spoons are US or metric if the recipe doesn't say. */
    units: UnitSystem
  },
): EditedRecipe {
  const { name: title, draft, locale, units } = opened
  const named = (form: EditForm): EditForm => ({
    ...form,
    title,
    volumeConvention: form.volumeConvention ?? units,
  })
  if (recipe.status === 'ready') {
    const form = named(formFromRecipe(recipeForEdit(recipe, draft), locale))
    return { kind: 'version', version: recipe, form }
  }
  const lines = { ingredients: [], equipment: [], steps: [] }
  const nothing = { title, servings: null, volumeConvention: units, ...lines }
  // Nothing has been read for the recipe yet, so the person types all of it.
  if (recipe.status !== 'legacy') return { kind: 'older', ingredients: [], form: nothing }
  if (recipe.recipe.unreadable) return { kind: 'name', form: nothing }
  const { ingredients } = recipe.recipe
  const read = ingredients.map((line) => readOlderIngredient(line, units))
  const form = named(formFromRecipe({ ...recipe.recipe, ingredients: read }, locale))
  return { kind: 'older', ingredients, form }
}
