import type { RecipeRecordPayload } from '../wire/payloads/recipeAction'

type RecipeRecordWrite = {
  op: 'upsert' | 'delete'
  payload: RecipeRecordPayload
  /** The kind of the thing that the record is for; null when there is none. */
  thingKind: string | null
  /** The record as it is stored, with what it belongs to. */
  stored: { recipeId: string; revision: number } | null
  /** Whether the write is part of an older recipe's first version. */
  allowLegacy: boolean
}

type RecipeRecordProblem = { reason: 'not_allowed' | 'changed'; message: string }

/** Why a record of a recipe can't be written, or null when it can. */
export function recipeRecordProblem(write: RecipeRecordWrite): RecipeRecordProblem | null {
  const { op, payload, thingKind, stored, allowLegacy } = write
  const { kind } = payload.content
  const isReading = kind === 'source_revision' || kind === 'source_job'
  if (isReading || (kind === 'legacy_revision' && !allowLegacy)) {
    return notAllowed('Source readings cannot be edited.')
  }
  if (thingKind === null || (thingKind !== 'recipe' && kind !== 'timer')) {
    return notAllowed('Recipe not found.')
  }
  if (stored && stored.recipeId !== payload.recipeId) return notAllowed('Recipe record not found.')
  if ((stored?.revision ?? 0) !== payload.expectedRevision) {
    return { reason: 'changed', message: 'This recipe changed. Open it again before saving.' }
  }
  return !stored && op === 'delete' ? notAllowed('Recipe record not found.') : null
}

function notAllowed(message: string): RecipeRecordProblem {
  return { reason: 'not_allowed', message }
}
