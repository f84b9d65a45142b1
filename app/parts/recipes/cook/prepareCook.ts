import { whyNotSynced } from '@fendles/app/base/library/whyNotSynced'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { readOnce } from '@fendles/client/reads/makeRead'
import { openCooksRead } from '@fendles/client/recipes/timersRead'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import type { LoadedRecipe } from '@fendles/core/recipes/reader/loadRecipe'
import type { RecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import { RECIPE_WORDING } from '../recipeWording'
import { readWithSavedVersion, type SavedVersionRead } from './readWithSavedVersion'

export type PreparedCook =
  | { status: 'ready'; sessionId: string }
  /** `line` is shown to the person. */
  | { status: 'unavailable'; line: string }

type RecipeToCook = { recipeId: ThingId; reader: RecipeReader }

const running = new Map<ThingId, Promise<PreparedCook>>()

/** Finds the recipe's open cooking session or starts one. Parallel calls get the same session. */
export function prepareCook(client: LibraryClient, recipe: RecipeToCook): Promise<PreparedCook> {
  const { recipeId } = recipe
  const current = running.get(recipeId)
  if (current) return current
  const preparing = findOrStartCook(client, recipe).finally(() => running.delete(recipeId))
  running.set(recipeId, preparing)
  return preparing
}

async function findOrStartCook(
  client: LibraryClient,
  { recipeId, reader }: RecipeToCook,
): Promise<PreparedCook> {
  const read = await readWithSavedVersion(client, { recipeId, reader })
  if (read.status === 'failed') return unavailable(whyNotRead(read))
  const { recipe } = read
  if (recipe.status !== 'ready') return unavailable(whyNotCooked(recipe))

  const [open] = await readOnce(client.db, openCooksRead(recipeId))
  if (open) return { status: 'ready', sessionId: open.id }
  const sessionId = newId()
  await reader.startCook(recipeId, sessionId)
  return { status: 'ready', sessionId }
}

const unavailable = (line: string) => ({ status: 'unavailable', line }) as const

function whyNotRead({ why }: Extract<SavedVersionRead, { status: 'failed' }>): string {
  return why && why !== 'updated' ? whyNotSynced(why) : RECIPE_WORDING.openFailed
}

function whyNotCooked({ status }: LoadedRecipe): string {
  if (status === 'missing_version') return RECIPE_WORDING.missingVersion
  if (status === 'none') return RECIPE_WORDING.noSteps
  return status === 'choose' ? RECIPE_WORDING.versionNeedsReview : RECIPE_WORDING.openFailed
}
