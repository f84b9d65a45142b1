import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { startRecipeByHand } from '@fendles/client/writes/recipes/startRecipeByHand'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { succeedsOrShowsError } from '../../base/frame/succeedsOrShowsError'
import { openRecipe } from './openRecipe'

/** Creates an empty recipe in place of one that couldn't be read from the note, and opens it for editing. */
export async function typeInRecipe(
  client: LibraryClient,
  { name, ...unread }: { noteId: NoteId; name: string | null; namedThingId: string },
): Promise<void> {
  const starting = client.write(startRecipeByHand, { ...unread, title: name || 'Recipe' })
  if (await succeedsOrShowsError(starting, failure({ verb: 'start', object: 'the recipe' }))) {
    openRecipe(await starting, 'edit')
  }
}
