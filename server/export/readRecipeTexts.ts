import { join } from 'node:path'
import type { ThingId } from '@fendles/core/ids/recordId'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { createFairQueue } from '../people/createFairQueue'
import { readSettings } from '../people/personSettings'
import type { RecipeTexts, RecipeToFormat } from '../recipes/buildRecipeTexts'
import { storedRecipe } from '../recipes/storedRecipe'
import type { AccountRows } from '../storage/accountRows'
import { createThreads } from '../threads'

// One queue for all accounts, because it limits how many threads run at once.
const inTurn = createFairQueue()
const runInThread = createThreads(join(import.meta.dirname, 'recipeThread.ts'))

/**
 * Uses a worker thread, because formatting the amounts takes a while. Null if nothing is known about the recipe yet.
 */
export async function readRecipeTexts(
  rows: AccountRows,
  recipeId: ThingId,
): Promise<RecipeTexts | null> {
  const shown = storedRecipe(rows, recipeId)
  if (!shown || !isShown(shown)) return null
  const locale = readSettings(rows.db, rows.account).locale ?? 'en'
  const recipe: RecipeToFormat = { shown, locale }
  return inTurn(rows.account, () => runInThread<RecipeTexts>(recipe))
}
