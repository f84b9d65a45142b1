import type { recipe_records } from '../../schema/recipeTables'
import type { StoredRow } from '../../schema/rowTypes'
import type { things } from '../../schema/things'
import { compareTexts } from '../../values/compareTexts'
import { isSameValue } from '../../values/isSameValue'
import { recordOf } from '../../values/recordOf'
import type { RecipeActionPayload, RecipeContext } from '../../wire/payloads/recipeAction'
import { recipeRepairIsFinished } from './recipeRepairs'

type ContextRecord = RecipeContext['records'][number]
type RecordRow = Pick<
  StoredRow<typeof recipe_records>,
  'id' | 'revision' | 'content' | 'deleted_at'
>

/** Changes that don't depend on repairs, on jobs that read the source, or on automatically matched foods. */
const KINDS_INDEPENDENT_OF_AUTOMATIC_RECORDS = ['selection', 'personal_change', 'legacy_change']

/** These records stay valid if somebody else changes the recipe. */
export const KINDS_OF_COOKING = ['cooking_session', 'occurrence', 'timer'] as const

/** Facts and answers about a recipe that don't change any of its lines. */
const KINDS_OF_ANSWERS = [
  'carry_over',
  'issue_acknowledgment',
  'nutrition_evidence',
  'ingredient_measurement',
]

/**
 * The state of a recipe, for checking later whether it is still the same. Leaves out cooking sessions, timers, and when
 * and how often the recipe was made.
 */
export function recipeContextOf(
  recipe: Pick<StoredRow<typeof things>, 'name' | 'name_status' | 'attributes'>,
  records: readonly RecordRow[],
): RecipeContext {
  const { madeCount: _, ...attributes } = recordOf(JSON.parse(recipe.attributes))
  return asCompared({
    name: recipe.name,
    nameStatus: recipe.name_status,
    attributes,
    records: records
      .map(({ id, revision, content, deleted_at }) => ({
        id,
        revision: revision ?? 0,
        content: JSON.parse(content ?? 'null'),
        deleted: deleted_at !== null,
      }))
      .filter(({ content }) => content && !KINDS_OF_COOKING.includes(content.kind)),
  })
}

/**
 * Leaves out the content of versions and automatically matched foods, which would make some recipes
 * too large to send. Comparing the revisions of these records is enough.
 */
export function asCompared(context: RecipeContext): RecipeContext {
  return {
    ...context,
    records: context.records.map((record) => {
      const { kind, foodOrigin } = record.content
      if (kind === 'source_revision') return { ...record, content: { kind } }
      const isFound = kind === 'nutrition_evidence' && foodOrigin === 'automatic'
      return isFound ? { ...record, content: { kind, foodOrigin } } : record
    }),
  }
}

export function recipeContextsEqual(a: RecipeContext, b: RecipeContext): boolean {
  return isSameValue(withSortedRecords(a), withSortedRecords(b))
}

/** Ignores repairs, jobs that read the source, and automatically matched foods. */
export function recipeContextsEqualApartFromAutomatic(a: RecipeContext, b: RecipeContext): boolean {
  return recipeContextsEqual(without(a, isAutomatic), without(b, isAutomatic))
}

export function recipeContextAllowsChange(
  action: RecipeActionPayload,
  expected: RecipeContext,
  current: RecipeContext,
): boolean {
  if (recipeContextsEqual(expected, current)) return true
  if (isIndependentOfAutomaticRecords(action)) {
    return recipeContextsEqualApartFromAutomatic(expected, current)
  }
  if (action.legacyAdoption) return false
  return recipeContextsEqual(
    without(expected, isUnusedAutomatic),
    without(current, isUnusedAutomatic),
  )
}

/** Whether a change only selects servings, a version or a food, enters a weight, or answers a question from the app. */
export function isRecipeChoice({ operations }: RecipeActionPayload): boolean {
  return operations.every(({ payload }) => {
    const kind = 'content' in payload ? payload.content.kind : ''
    return kind === 'selection' || KINDS_OF_ANSWERS.includes(kind)
  })
}

/** Removes the person's choices and answers, except which version is shown. */
export function withoutChoices(context: RecipeContext): RecipeContext {
  const { records } = without(context, ({ content }) => KINDS_OF_ANSWERS.includes(content.kind))
  return {
    ...context,
    records: records.map((record) => {
      const { kind, sourceRevisionId } = record.content
      const version = { ...record, revision: 0, content: { kind, sourceRevisionId } }
      return kind === 'selection' ? version : record
    }),
  }
}

function isIndependentOfAutomaticRecords(action: RecipeActionPayload): boolean {
  const { operations, legacyAdoption, taskPreconditions, groceryPreconditions } = action
  if (legacyAdoption || operations.length === 0) return false
  if (taskPreconditions.length > 0 || groceryPreconditions?.length) return false
  return operations.every(
    (op) =>
      op.entity === 'recipe_record' &&
      KINDS_INDEPENDENT_OF_AUTOMATIC_RECORDS.includes(op.payload.content.kind),
  )
}

function isAutomatic({ content }: ContextRecord): boolean {
  const { kind, foodOrigin } = content
  if (kind === 'nutrition_evidence') return foodOrigin === 'automatic'
  return kind === 'recipe_repair' || kind === 'source_job'
}

/** A finished repair is the only automatic record that affects the recipe. */
function isUnusedAutomatic(record: ContextRecord): boolean {
  const { kind, status, result } = record.content
  const isFinished = kind === 'recipe_repair' && recipeRepairIsFinished({ status, result })
  const isInEffect = isFinished && !record.deleted
  return isAutomatic(record) && !isInEffect
}

function without(
  context: RecipeContext,
  isLeftOut: (record: ContextRecord) => boolean,
): RecipeContext {
  return { ...context, records: context.records.filter((record) => !isLeftOut(record)) }
}

function withSortedRecords(context: RecipeContext): RecipeContext {
  return { ...context, records: context.records.toSorted((a, b) => compareTexts(a.id, b.id)) }
}
