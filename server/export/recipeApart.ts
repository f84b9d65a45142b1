import { join } from 'node:path'
import type { ThingId } from '@fendles/core/ids/recordId'
import { isShown } from '@fendles/core/recipes/shown/shownRecipe'
import { readSettings } from '../people/personSettings'
import { createFairQueue } from '../people/turns'
import { storedRecipe } from '../recipes/storedRecipe'
import type { AccountRows } from '../storage/accountRows'
import { createThreads } from '../threads'
import type { RecipeToExport, RecipeWords } from './recipePage'

// Of the whole process, like its processors.
const inTurn = createFairQueue()
const wordsApart = createThreads(join(import.meta.dirname, 'recipeThread.ts'))

/** What a recipe says; null for one that nothing is known of yet. Each of its amounts takes a moment. */
export async function readRecipeWords(
  rows: AccountRows,
  recipeId: ThingId,
): Promise<RecipeWords | null> {
  const shown = storedRecipe(rows, recipeId)
  if (!shown || !isShown(shown)) return null
  const locale = readSettings(rows.db, rows.account).locale ?? 'en'
  const recipe: RecipeToExport = { shown, locale }
  return inTurn(rows.account, () => wordsApart<RecipeWords>(recipe))
}
