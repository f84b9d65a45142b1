import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { startRecipeByHand } from '@fendles/client/writes/recipes/startRecipeByHand'
import type { NoteId } from '@fendles/core/ids/recordId'
import { failure } from '@fendles/core/wording/failure'
import { succeedsOrTells } from '../../base/frame/succeedsOrTells'
import { openRecipe } from './openRecipe'

type UnreadRecipe = { noteId: NoteId; name: string | null; namedThingId: string }

/** Opens an empty recipe to type in, in the place of one that couldn't be read in a note. */
export async function typeInRecipe(
  client: LibraryClient,
  { name, ...unread }: UnreadRecipe,
): Promise<void> {
  const starting = client.write(startRecipeByHand, { ...unread, title: name || 'Recipe' })
  if (await succeedsOrTells(starting, failure({ verb: 'start', object: 'the recipe' }))) {
    openRecipe(await starting, 'edit')
  }
}
