import { newId } from '@fendles/core/ids/recordId'
import { createRecipeReader } from '@fendles/core/recipes/reader/RecipeReader'
import type { RecipeRecordContent } from '@fendles/core/recipes/records/recordContents'
import {
  testAmount,
  testIngredient,
  testSelection,
  testStep,
  testVersion,
} from '@fendles/core/recipes/records/testRecords'
import { recipe_records } from '@fendles/core/schema/recipeTables'
import { things } from '@fendles/core/schema/things'
import type { OutboxOp } from '@fendles/core/wire/operations'
import type { PushResult } from '@fendles/core/wire/push'
import { openTestLibrary, TEST_USER } from '../database/testLibrary'
import { addRows, rowTimes, thingRow } from '../database/testRows'
import { createUploader } from '../upload/createUploader'
import { recipeOrder, settleRecipeChange } from '../writes/recipes/recipeUpload'
import { runWrite, type Write } from '../writes/runWrite'
import { openRecipeStore } from './openRecipeStore'

export const [SOUP, VERSION_ID, SELECTION_ID] = [newId(), newId(), newId()]

/** A recipe for 4 servings. */
export const VERSION = testVersion({
  ingredients: [
    testIngredient('flour', 'flour', testAmount('200 g', 200, 'g')),
    testIngredient('milk', 'milk', testAmount('1 cup', 1, 'cup')),
  ],
  steps: [
    testStep('mix', 'Mix.', {
      ingredientUses: [{ id: 'use', ingredientId: 'flour', amount: null }],
    }),
    testStep('boil', 'Boil.'),
  ],
  issues: [{ field: 'yield', reason: 'Guessed.', acknowledged: false }],
})

export const SHOWN = testSelection({ sourceRevisionId: VERSION_ID, cookingServings: 4 })

/** The soup recipe has no version until a test adds one. */
export async function openTestRecipes() {
  const db = await openTestLibrary()
  const library = {
    phase: 'ready' as const,
    db,
    userId: TEST_USER,
    write: <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
      runWrite(db, change, args, { userId: TEST_USER }),
  }
  const store = openRecipeStore(library)
  await addRows(db, things, [thingRow({ id: SOUP, name: 'Soup', kind: 'recipe' })])

  return {
    ...library,
    store,
    reader: createRecipeReader(store),
    download: (records: Record<string, RecipeRecordContent | { kind: string }>) =>
      addRows(
        db,
        recipe_records,
        Object.entries(records).map(([id, content]) => {
          const stamp = { ...rowTimes, updated_at: new Date().toISOString() }
          return { id, user_id: TEST_USER, recipe_id: SOUP, revision: 1, content, ...stamp }
        }),
      ),
    upload: (answer: Omit<PushResult, 'opId'> = { result: 'applied' }) => {
      const push = async (ops: OutboxOp[]) => ops.map(({ opId }) => ({ opId, ...answer }))
      const rules = { holdRules: [recipeOrder], settleSteps: [settleRecipeChange] }
      return createUploader({ db, api: { push }, ...rules }).uploadMain()
    },
  }
}

export type TestRecipes = Awaited<ReturnType<typeof openTestRecipes>>

export const REFUSED = { result: 'error', code: 'entity_changed', message: 'No.' } as const
