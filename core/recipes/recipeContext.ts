import type { recipe_records } from '../schema/recipeTables'
import type { StoredRow } from '../schema/rowTypes'
import type { things } from '../schema/things'
import { compareTexts } from '../values/compareTexts'
import type { RecipeActionPayload, RecipeContext } from '../wire/payloads/recipeAction'
import { recipeValuesEqual } from './recipeValuesEqual'

type RecipeRecord = RecipeContext['records'][number]

/** What the person changed in a recipe; it never depends on what was read from the source. */
const KINDS_THAT_NEVER_USE_A_READING = ['selection', 'personal_change', 'legacy_change']

/** A recipe with all its records, as changes compare it. */
export function recipeContextOf(
  recipe: StoredRow<typeof things>,
  records: readonly StoredRow<typeof recipe_records>[],
): RecipeContext {
  return {
    name: recipe.name,
    nameStatus: recipe.name_status,
    attributes: JSON.parse(recipe.attributes),
    records: records.map(({ id, revision, content, deleted_at }) => ({
      id,
      revision: revision ?? 0,
      content: JSON.parse(content ?? 'null'),
      deleted: deleted_at !== null,
    })),
  }
}

export function recipeContextsEqual(a: RecipeContext, b: RecipeContext): boolean {
  return recipeValuesEqual(withSortedRecords(a), withSortedRecords(b))
}

/** Whether a change that was planned over `expected` still fits the recipe as it is now. */
export function recipeContextAllowsChange(
  action: RecipeActionPayload,
  expected: RecipeContext,
  current: RecipeContext,
): boolean {
  const equalWithout = (isLeftOut: (record: RecipeRecord) => boolean) =>
    recipeContextsEqual(without(expected, isLeftOut), without(current, isLeftOut))
  if (recipeContextsEqual(expected, current)) return true
  if (recipeChangeNeverUsesReadings(action) && equalWithout(isReadingOrJob)) return true
  return !action.legacyAdoption && !action.legacyCopy && equalWithout(isUnusedReadingOrJob)
}

function recipeChangeNeverUsesReadings(action: RecipeActionPayload): boolean {
  const { operations, legacyAdoption, legacyCopy, taskPreconditions, groceryPreconditions } = action
  if (legacyAdoption || legacyCopy || operations.length === 0) return false
  if (taskPreconditions.length > 0 || groceryPreconditions?.length) return false
  return operations.every(
    (op) =>
      op.entity === 'recipe_record' &&
      KINDS_THAT_NEVER_USE_A_READING.includes(op.payload.content.kind),
  )
}

function isReadingOrJob({ content }: RecipeRecord): boolean {
  return content.kind === 'recipe_repair' || content.kind === 'source_job'
}

/** A reading shows in the recipe only once it is finished. */
function isUnusedReadingOrJob(record: RecipeRecord): boolean {
  const { status, result } = record.content
  const isFinished = (status === 'ready' || status === 'incomplete') && !!result
  const isDrawn = record.content.kind === 'recipe_repair' && isFinished && !record.deleted
  return isReadingOrJob(record) && !isDrawn
}

function without(
  context: RecipeContext,
  isLeftOut: (record: RecipeRecord) => boolean,
): RecipeContext {
  return { ...context, records: context.records.filter((record) => !isLeftOut(record)) }
}

function withSortedRecords(context: RecipeContext): RecipeContext {
  return { ...context, records: context.records.toSorted((a, b) => compareTexts(a.id, b.id)) }
}
