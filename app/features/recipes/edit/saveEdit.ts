import type { SavedThing } from '@fendles/client/reads/things/savedThings'
import { changeOlderRecipe } from '@fendles/client/writes/recipes/changeOlderRecipe'
import { type EditAttributes, renameThing } from '@fendles/client/writes/things/thingDetails'
import type { WritableLibrary } from '@fendles/client/writes/writableLibrary'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { LoadedRecipe, ReadyRecipe } from '@fendles/core/recipes/reader/loadRecipe'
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
      const rebased = rebaseOlder(await reader.view(recipeId), { edited, form, locale })
      if (rebased.edited.kind !== 'older') {
        return saveForm(client, reader, { recipeId, locale, ...rebased })
      }
      const { form: initialForm, ingredients } = rebased.edited
      const older = { initialForm, form: rebased.form, ingredients, locale }
      const edit: EditAttributes = (attributes) => withOlderFields(attributes, older)
      await client.write(changeOlderRecipe, { recipeId, edit })
      return
    }
    case 'version': {
      const { version } = edited
      const { personalChanges: newestChanges } = await reader.view(recipeId)
      const changes = planDraftChanges({ version, newestChanges, form, locale })
      if (changes.length === 0) return reader.cancelDraft(recipeId)
      await reader.commitDraft(recipeId, { sourceRevisionId: version.id, changes })
    }
  }
}

/**
 * While the form of a recipe without versions is open, another device may change the recipe, or it may get its first
 * version. If so, applies the person's edits to the current recipe.
 */
function rebaseOlder(
  recipe: LoadedRecipe,
  { edited, form, locale }: Pick<Edit, 'edited' | 'form' | 'locale'>,
): Pick<Edit, 'edited' | 'form'> {
  const { form: initialForm } = edited
  const units = form.volumeConvention ?? 'metric'
  const current = editedRecipe(recipe, { name: form.title, draft: null, locale, units })
  // The version comes from elsewhere, for example from a page, or the attributes can't be read any more. The caller then
  // saves the edits in the attributes.
  const isFromElsewhere = recipe.status === 'ready' && !isVersionOf(recipe, initialForm)
  if (isFromElsewhere || current.kind === 'name') return { edited, form }
  return {
    edited: current,
    form: applyFormChanges(current.form, serializeFormChanges(initialForm, form)),
  }
}

/** Whether a version contains what was typed in, as it was when the form opened. */
function isVersionOf({ recipeId, original, recipe }: ReadyRecipe, { ingredients }: EditForm) {
  // A recipe that was typed in has its own id as the source.
  if (ingredients.length === 0) return original.sourceId === recipeId
  const ids = new Set(recipe.ingredients.map(({ id }) => id))
  return ingredients.every(({ key }) => ids.has(key))
}
