import type { recipe_records } from '../../schema/recipeTables'
import type { StoredRow } from '../../schema/rowTypes'
import type { RecipeRecordPayload } from '../../wire/payloads/recipeAction'
import { recipeRecordContentSchema } from '../records/recordContents'
import { carryOverProblem } from './carryOverProblem'
import { changed, notAllowed, type RecipeProblem } from './recipeProblem'

type RecipeRecordWrite = {
  op: 'upsert' | 'delete'
  payload: RecipeRecordPayload
  /** The kind of the thing that the record belongs to. Null if the thing doesn't exist. */
  thingKind: string | null
  stored: StoredRow<typeof recipe_records> | null
  /** True while adding the first version of a recipe that was saved before recipes had versions. */
  allowLegacyRevision: boolean
}

export function recipeRecordProblem(write: RecipeRecordWrite): RecipeProblem | null {
  const { op, payload, thingKind, stored, allowLegacyRevision } = write
  const { kind } = payload.content
  const isReading = kind === 'source_revision' || kind === 'source_job'
  if (isReading || (kind === 'legacy_revision' && !allowLegacyRevision)) {
    return notAllowed('Source readings cannot be edited.')
  }
  if (thingKind === null || (thingKind !== 'recipe' && kind !== 'timer')) {
    return notAllowed('Recipe not found.')
  }
  if (stored && stored.recipe_id !== payload.recipeId) return notAllowed('Recipe record not found.')
  if ((stored?.revision ?? 0) !== payload.expectedRevision) {
    return changed('This recipe changed. Open it again before saving.')
  }
  if (!stored && op === 'delete') return notAllowed('Recipe record not found.')
  // Deletions are allowed even if the content is invalid.
  if (op === 'upsert' && !recipeRecordContentSchema.safeParse(payload.content).success) {
    return notAllowed('This recipe change is not complete.')
  }
  if (kind !== 'carry_over') return null
  return carryOverProblem(op, payload.content, JSON.parse(stored?.content ?? 'null'))
}
