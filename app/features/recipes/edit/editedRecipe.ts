import type { NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { UnitSystem } from '@fendles/core/recipes/amounts/recipeUnits'
import { firstVersionOf } from '@fendles/core/recipes/older/firstVersion'
import type { RecipeDraft } from '@fendles/core/recipes/reader/drafts'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import { composeRecipe } from '@fendles/core/recipes/records/composeRecipe'
import { type EditForm, formFromRecipe, recipeForEdit } from './editForm'
import type { SeenVersion } from './planDraftChanges'

/** What a form was made of, and the form as it began. */
export type EditedRecipe = { form: EditForm } & (
  | {
      kind: 'version'
      version: SeenVersion
      /** The note of a recipe that gets its first version when it is saved. */
      firstOf: NoteId | null
    }
  /** Without a version, a recipe has neither equipment nor times. */
  | { kind: 'older' }
  /** The rest of it can't be read, and would be lost. */
  | { kind: 'name' }
)

export function editedRecipe(
  recipe: LoadedRecipe,
  opened: {
    recipeId: ThingId
    name: string
    noteId: NoteId | null
    draft: RecipeDraft | null
    locale: string
    /** In which the person reads recipes, and measures what no recipe says. */
    units: UnitSystem
  },
): EditedRecipe {
  const { recipeId, name: title, noteId, draft, locale, units } = opened
  const named = (form: EditForm): EditForm => ({
    ...form,
    title,
    volumeConvention: form.volumeConvention ?? units,
  })
  if (recipe.status === 'ready') {
    const form = named(formFromRecipe(recipeForEdit(recipe, draft), locale))
    return { kind: 'version', version: recipe, firstOf: null, form }
  }
  const lines = { ingredients: [], equipment: [], steps: [] }
  const nothing = { title, servings: null, volumeConvention: units, ...lines }
  if (recipe.status !== 'legacy') return { kind: 'older', form: nothing }
  if (recipe.recipe.unreadable) return { kind: 'name', form: nothing }

  const first = noteId && firstVersionOf({ recipeId, ...recipe.context })
  if (!first) return { kind: 'older', form: named(formFromRecipe(recipe.recipe, locale)) }
  const { id, content: original } = first.version
  const form = named(formFromRecipe(composeRecipe(original, []), locale))
  return { kind: 'version', version: { id, original, personalChanges: [] }, firstOf: noteId, form }
}
