import type { RefreshResult } from '@fendles/app/base/library/refreshClient'
import { sentAndDownloaded } from '@fendles/app/base/library/sentAndDownloaded'
import { openRecipeNetwork } from '@fendles/app/parts/recipes/service/recipeNetwork'
import { outcomeOfSourceRead } from '@fendles/app/parts/recipes/shown/readingStatus'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { newId } from '@fendles/core/ids/recordId'
import { isSettled } from '@fendles/core/recipes/reader/loadRecipe'
import { recipeValuesEqual } from '@fendles/core/recipes/records/recipeValuesEqual'
import type { RecipeNetwork } from '@fendles/core/recipes/service/recipeNetwork'
import { outcomeOfReread, outcomeOfRereadJob } from '@fendles/core/recipes/service/rereadJob'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import type { OpenedRecipe } from '../openedRecipe'
import { changeWithList } from '../shopping/changeWithList'

export type ReadingResult =
  | 'done'
  /** The source says what the recipe says already. */
  | 'unchanged'
  /** The source has less than the recipe, which stays. */
  | 'kept'
  /** The reading stands beside the version that the person had chosen. */
  | 'kept_version'
  /** The source has several recipes, and none of them is known to be this one. */
  | 'to_choose'
  | 'consent'
  | 'failed'
  /** Phone and server don't agree, so nothing was read. */
  | Exclude<RefreshResult['kind'], 'updated'>

const POLL_MS = 2000

/** Has the server read a recipe's source, and waits for what comes of it. */
export async function readRecipeAgain(
  client: LibraryClient,
  opened: OpenedRecipe,
): Promise<ReadingResult> {
  // The server carries the person's changes onto the new reading, so it must have them all.
  const { kind } = await sentAndDownloaded(client)
  if (kind !== 'updated') return kind
  const recipe = await viewOf(opened)
  if (!isSettled(recipe.state)) return 'failed'
  const network = openRecipeNetwork(client)
  const { reader, thing } = opened
  const result = await changeWithList(client, { recipeId: thing.thingId, reader }, async () => {
    const read = await (isShown(recipe) ? readAnew : readFirst)(network, opened)
    // With the answer the new reading should show too.
    if (read !== 'consent' && read !== 'unchanged') await sentAndDownloaded(client)
    return read
  })
  if (result !== 'done') return result
  const { versions } = await viewOf(opened)
  return recipeValuesEqual(versions, recipe.versions) ? 'unchanged' : 'done'
}

const viewOf = ({ reader, thing }: OpenedRecipe) => reader.view({ recipeId: thing.thingId })

async function readAnew(
  network: RecipeNetwork,
  { thing: { thingId } }: OpenedRecipe,
): Promise<ReadingResult> {
  const answer = await network.reread(thingId, { idempotencyKey: newId(), retry: true })
  const begun = outcomeOfReread(answer)
  if (begun.call === 'running') return endOf(network, { recipeId: thingId, jobId: begun.jobId })
  return begun.call === 'done' ? 'unchanged' : begun.call
}

/** Of a recipe that was found by its name alone. */
async function readFirst(
  network: RecipeNetwork,
  { thing: { thingId }, noteId, reader }: OpenedRecipe,
): Promise<ReadingResult> {
  if (noteId === null) return 'failed'
  const request = { requestId: newId(), itemId: noteId, network }
  const { call, jobId } = outcomeOfSourceRead(await reader.startSourceJob(thingId, request))
  if (call !== 'running') return call
  return jobId === null ? 'failed' : endOf(network, { recipeId: thingId, jobId })
}

type Job = { recipeId: OpenedRecipe['thing']['thingId']; jobId: string }

async function endOf(network: RecipeNetwork, { recipeId, jobId }: Job): Promise<ReadingResult> {
  for (;;) {
    await new Promise((resolve) => setTimeout(resolve, POLL_MS))
    const outcome = outcomeOfRereadJob(await network.sourceJob(recipeId, jobId))
    if (outcome !== 'running') return outcome
  }
}
