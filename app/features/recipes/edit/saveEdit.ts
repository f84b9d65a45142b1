import type { SavedThing } from '@fendles/client/reads/savedThings'
import { patchThingAttributes, renameThing } from '@fendles/client/writes/things/thingDetails'
import type { WritableLibrary } from '@fendles/client/writes/writableLibrary'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import type { EditedRecipe } from './editedRecipe'
import type { EditForm } from './editForm'
import { withOlderFields } from './olderFields'
import { planDraftChanges } from './planDraftChanges'

type Edit = {
  /** As it is called now. */
  recipe: Pick<SavedThing, 'thingId' | 'name'>
  edited: EditedRecipe
  form: EditForm
  locale: string
}

/** Saves a form without problems. The name comes first, and stays even if the rest fails. */
export async function saveEdit(
  client: Pick<WritableLibrary, 'write'>,
  reader: RecipeReader,
  { recipe: { thingId: recipeId, name: nameNow }, edited, form, locale }: Edit,
): Promise<void> {
  const name = form.title.trim()
  if (name !== edited.form.title.trim() && name !== nameNow) {
    await client.write(renameThing, { thingId: recipeId, name })
  }
  switch (edited.kind) {
    case 'name':
      return
    case 'older': {
      const build = (attributes: Record<string, unknown>) =>
        withOlderFields(attributes, { began: edited.form, form, locale })
      await client.write(patchThingAttributes, { thingId: recipeId, build })
      return
    }
    case 'version': {
      const changes = planDraftChanges(edited.version, form, locale)
      if (changes.length === 0) return reader.cancelDraft(recipeId)
      if (edited.firstOf) await reader.prepareOlder(recipeId, edited.firstOf)
      await reader.commitDraft(recipeId, { sourceRevisionId: edited.version.id, changes })
    }
  }
}
