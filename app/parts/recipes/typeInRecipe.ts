import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { startRecipeByHand } from '@fendles/client/writes/recipes/startRecipeByHand'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { openRecipe } from './openRecipe'

type UnreadRecipe = { noteId: NoteId; name: string | null; namedThingId: string }

/** Replaces a recipe that couldn't be read from a note with an empty one, and opens its form. */
export async function typeInRecipe(
  client: LibraryClient,
  { name, ...unread }: UnreadRecipe,
): Promise<void> {
  const starting = client.write(startRecipeByHand, { ...unread, title: name || 'Recipe' })
  if (await succeedsOrShowsError(starting, failure({ verb: 'start', object: 'the recipe' }))) {
    openRecipe(await starting, 'edit')
  }
}
