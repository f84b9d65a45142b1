import type { SavedThing } from '@fendles/client/reads/savedThings'
import { changeShoppingList } from '@fendles/client/writes/shopping/changeShoppingList'
import { patchThingAttributes, renameThing } from '@fendles/client/writes/things/thingDetails'
import type { WritableLibrary } from '@fendles/client/writes/writableLibrary'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { planCorrectRecipe } from '@fendles/core/shopping/recipesOnList'
import { recipeToBuy } from '../shopping/recipeToBuy'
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

/**
 * Saves a form without problems. The name comes first, and stays even if the rest fails. What is on the
 * shopping list follows.
 */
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
  const shown = await reader.view({ recipeId })
  if (!isShown(shown)) return
  const corrected = recipeToBuy(shown, { thingId: recipeId, name: shown.context.name })
  await client.write(changeShoppingList, (context) => planCorrectRecipe(corrected, context))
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
