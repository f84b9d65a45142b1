import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { changeOlderRecipe } from '@fendles/client/writes/recipes/changeOlderRecipe'
import { type EditAttributes, renameThing } from '@fendles/client/writes/things/thingDetails'
import type { WritableLibrary } from '@fendles/client/writes/writableLibrary'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { type EditedRecipe, editedRecipe } from './editedRecipe'
import type { EditForm } from './editForm'
import { applyFormChanges, serializeFormChanges } from './formChanges'
import { withOlderFields } from './olderFields'
import { planDraftChanges } from './planDraftChanges'

type Edit = {
  /** The recipe as it is now. Another device may have renamed it since the form opened. */
  recipe: Pick<SavedThing, 'thingId' | 'name'>
  /** The recipe as it was when the form opened. `edited.form` is the form before the person typed anything. */
  edited: EditedRecipe
  form: EditForm
  locale: string
}

/** Saves a form that has no problems. The name is saved first and stays changed even if the rest fails. */
export async function saveEdit(
  client: Pick<WritableLibrary, 'write'>,
  reader: RecipeReader,
  { recipe: { thingId: recipeId, name: nameNow }, edited, form, locale }: Edit,
): Promise<void> {
  const name = form.title.trim()
  if (name !== edited.form.title.trim() && name !== nameNow) {
    await client.write(renameThing, { thingId: recipeId, name })
  }
  await saveForm(client, reader, { recipeId, edited, form, locale })
}

async function saveForm(
  client: Pick<WritableLibrary, 'write'>,
  reader: RecipeReader,
  { recipeId, edited, form, locale }: Omit<Edit, 'recipe'> & { recipeId: ThingId },
): Promise<void> {
  switch (edited.kind) {
    case 'name':
      return
    case 'older': {
      const rebased = rebaseOnVersion(await reader.view({ recipeId }), { edited, form, locale })
      if (rebased) return saveForm(client, reader, { recipeId, locale, ...rebased })
      const { form: initialForm, ingredients } = edited
      const edit: EditAttributes = (attributes) =>
        withOlderFields(attributes, { initialForm, form, ingredients, locale })
      await client.write(changeOlderRecipe, { recipeId, edit })
      return
    }
    case 'version': {
      const { version } = edited
      const { personalChanges: newestChanges } = await reader.view({ recipeId })
      const changes = planDraftChanges({ version, newestChanges, form, locale })
      if (changes.length === 0) return reader.cancelDraft(recipeId)
      await reader.commitDraft(recipeId, { sourceRevisionId: version.id, changes })
    }
  }
}

/**
 * A recipe without versions may get its first one while the form is open. If so, applies the
 * person's edits to that version.
 */
function rebaseOnVersion(
  recipe: LoadedRecipe,
  { edited: { form: initialForm }, form, locale }: Pick<Edit, 'edited' | 'form' | 'locale'>,
): Pick<Edit, 'edited' | 'form'> | null {
  if (recipe.status !== 'ready' || initialForm.ingredients.length === 0) return null
  const units = form.volumeConvention ?? 'metric'
  const edited = editedRecipe(recipe, { name: form.title, draft: null, locale, units })
  const keys = new Set(edited.form.ingredients.map(({ key }) => key))
  // The version lacks an ingredient of the form, so the caller saves the edits in the attributes.
  if (!initialForm.ingredients.every(({ key }) => keys.has(key))) return null
  return { edited, form: applyFormChanges(edited.form, serializeFormChanges(initialForm, form)) }
}
