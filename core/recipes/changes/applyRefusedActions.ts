import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import type { StoredRecipe } from '../reader/recipeStore'
import type { RecipeRecord } from '../records/recordContents'
import { rebaseAction } from './rebaseAction'
import { withRecordPart } from './withRecordPart'

/** Returns the recipe as it would be if the server had accepted these changes. */
export function applyRefusedActions(
  stored: StoredRecipe,
  actions: readonly RecipeActionPayload[],
  stamp: { newId: () => string; at: string },
): StoredRecipe {
  const { context, state } = stored
  let records: readonly RecipeRecord[] = state.records
  for (const action of actions) {
    const rebased = rebaseAction(action, { context, records, tasks: new Map() }, stamp)
    for (const part of rebased?.operations ?? []) {
      if (part.entity === 'recipe_record') records = withRecordPart(records, part, stamp.at)
    }
  }
  const saved = { status: 'saved', error: null } as const
  return { ...stored, state: { ...state, records: records.map((one) => ({ ...one, ...saved })) } }
}
