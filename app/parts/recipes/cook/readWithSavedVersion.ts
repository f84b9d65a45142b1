import type { RefreshResult } from '@fendles/app/base/library/refreshClient'
import { syncFully } from '@fendles/app/base/library/syncFully'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { thingOnPage, thingPageRead } from '@fendles/client/reads/things/thingPage'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { openRecipeNetwork } from '../service/recipeNetwork'

type RecipeToRead = { recipeId: ThingId; reader: RecipeReader }

export type SavedVersionRead =
  | { status: 'read'; recipe: Exclude<LoadedRecipe, { status: 'legacy' }> }
  /** `why` is set only if the phone couldn't sync with the server. */
  | { status: 'failed'; why?: RefreshResult['kind'] }

/**
 * Reads a recipe that is about to be cooked or changed. If it has no saved version yet (`legacy`), the server
 * creates one, so that two devices don't create two. Offline, this device tries to create it.
 */
export async function readWithSavedVersion(
  client: LibraryClient,
  { recipeId, reader }: RecipeToRead,
): Promise<SavedVersionRead> {
  const read = async (): Promise<SavedVersionRead | null> => {
    const recipe = await reader.view(recipeId)
    return recipe.status === 'legacy' ? null : { status: 'read', recipe }
  }
  const before = await reader.view(recipeId)
  if (before.status !== 'legacy') return { status: 'read', recipe: before }

  const { kind: why } = await syncFully(client)
  if (why === 'not_answering') return { status: 'failed', why }
  if (why === 'offline') {
    const page = thingOnPage(await readOnce(client.db, thingPageRead(recipeId)))
    const oldestNote = page?.notes.at(-1)
    if (!before.canAdopt || !oldestNote) return { status: 'failed', why }
    await reader.prepareOlder(recipeId, oldestNote.noteId)
    return (await read()) ?? { status: 'failed' }
  }
  // Another device may have created a version already.
  const downloaded = await read()
  if (downloaded) return downloaded
  const { status } = await reader.adoptOlder(recipeId, openRecipeNetwork(client))
  if (status !== 'adopted' && status !== 'already_available') return { status: 'failed' }
  await syncFully(client)
  return (await read()) ?? { status: 'failed' }
}
