import type { RefreshResult } from '@fendles/app/base/library/refreshClient'
import { syncFully } from '@fendles/app/base/library/syncFully'
import { waitForSync } from '@fendles/app/base/library/waitForSync'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import { outcomeOfSourceRead } from '@fendles/app/parts/recipes/shown/readingStatus'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { newId } from '@fendles/core/ids/recordId'
import { isSettled } from '@fendles/core/recipes/reader/loadRecipe'
import { outcomeOfReread, outcomeOfRereadJob } from '@fendles/core/recipes/service/rereadJob'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { isSameValue } from '@fendles/core/values/isSameValue'
import type { OpenedRecipe } from '../openedRecipe'

export type ReadingResult =
  | 'done'
  /** The source still has the same recipe. */
  | 'unchanged'
  /** The source contains less than the recipe, so the recipe wasn't changed. */
  | 'kept'
  /** A new version was saved, but the earlier one is still shown. */
  | 'kept_version'
  /** The source contains several recipes, and it isn't clear which of them was saved as this recipe. */
  | 'to_choose'
  | 'consent'
  | 'failed'
  /** The phone and the server couldn't sync, so nothing was read. */
  | Exclude<RefreshResult['kind'], 'updated'>

/** Asks for the result after each sync, and at least this often. */
const POLL_MS = 2000

export async function readRecipeAgain(
  client: LibraryClient,
  opened: OpenedRecipe,
): Promise<ReadingResult> {
  // The server carries the person's changes over to the new version, so it needs all of them.
  const { kind } = await syncFully(client)
  if (kind !== 'updated') return kind
  const recipe = await viewOf(opened)
  if (!isSettled(recipe.state)) return 'failed'
  const result = await (isShown(recipe) ? readAnew : readFirst)(client, opened)
  // Download the new version, so that it shows together with the result.
  if (result !== 'consent' && result !== 'unchanged') await syncFully(client)
  if (result !== 'done') return result
  const { versions } = await viewOf(opened)
  return isSameValue(versions, recipe.versions) ? 'unchanged' : 'done'
}

const viewOf = ({ reader, thing }: OpenedRecipe) => reader.view(thing.thingId)

async function readAnew(
  client: LibraryClient,
  { thing: { thingId } }: OpenedRecipe,
): Promise<ReadingResult> {
  const answer = await openRecipeNetwork(client).reread(thingId, {
    idempotencyKey: newId(),
    retry: true,
  })
  const begun = outcomeOfReread(answer)
  if (begun.call === 'running')
    return waitForResult(client, { recipeId: thingId, jobId: begun.jobId })
  return begun.call === 'done' ? 'unchanged' : begun.call
}

/** For a recipe that can't be shown yet, usually because only its name was found in the note. */
async function readFirst(
  client: LibraryClient,
  { thing: { thingId }, noteId, reader }: OpenedRecipe,
): Promise<ReadingResult> {
  if (noteId === null) return 'failed'
  const request = { requestId: newId(), itemId: noteId, network: openRecipeNetwork(client) }
  const { call, jobId } = outcomeOfSourceRead(await reader.startSourceJob(thingId, request))
  if (call !== 'running') return call
  return jobId === null ? 'failed' : waitForResult(client, { recipeId: thingId, jobId })
}

type Job = { recipeId: OpenedRecipe['thing']['thingId']; jobId: string }

async function waitForResult(
  client: LibraryClient,
  { recipeId, jobId }: Job,
): Promise<ReadingResult> {
  const network = openRecipeNetwork(client)
  for (;;) {
    await waitForSync(client, POLL_MS)
    const outcome = outcomeOfRereadJob(await network.sourceJob(recipeId, jobId))
    if (outcome !== 'running') return outcome
  }
}
