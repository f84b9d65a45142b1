import { isSameValue } from '../../values/isSameValue'
import type { RecipeActionPayload } from '../../wire/payloads/recipeAction'
import { liveRecords, versionsOf } from '../records/liveRecords'
import {
  type CarryOver,
  type ChangeTarget,
  type PersonalChange,
  type RecipeRecord,
  type RecipeRecordContent,
  type RecipeSelection,
  recipePersonalChangeSchema,
} from '../records/recordContents'
import { savedChangesOf, withSavedChanges } from '../records/savedChanges'
import { linesOf } from '../service/recipeLines'
import { isQuestion } from './carryOverProblem'

export type RecordPart = Extract<
  RecipeActionPayload['operations'][number],
  { entity: 'recipe_record' }
>

/** Applies a refused change to the current state of its record. Returns an empty list if nothing is left to change. */
export function rebaseRecord(
  part: RecordPart,
  action: RecipeActionPayload,
  records: readonly RecipeRecord[],
): RecordPart[] {
  const content = contentOf(part)
  const saved = savedRecordFor(part.entityId, content, records)
  const current = saved?.deletedAt === null ? saved.content : null
  if (part.op === 'delete') return current ? [writeOver(saved, part, content)] : []
  // Drops an answer to a question that no longer exists.
  if (content.kind === 'carry_over' && !current && !isQuestion(content)) return []
  const wanted = current
    ? rebaseContent(current, content, { action, records, savedId: saved?.id })
    : content
  return current && isSameValue(wanted, current) ? [] : [writeOver(saved, part, wanted)]
}

/** The content was validated when the change was queued. */
export function contentOf({ payload }: RecordPart): RecipeRecordContent {
  return payload.content as RecipeRecordContent
}

function writeOver(
  saved: RecipeRecord | undefined,
  part: RecordPart,
  content: RecipeRecordContent,
): RecordPart {
  const payload = { ...part.payload, expectedRevision: saved?.revision ?? 0, content }
  return { ...part, entityId: saved?.id ?? part.entityId, payload }
}

/** Another device may have created a record with the same subject, but another id. */
export function savedRecordFor(
  id: string,
  content: RecipeRecordContent,
  records: readonly RecipeRecord[],
): RecipeRecord | undefined {
  const withSameId = records.find((record) => record.id === id)
  const subject = subjectOf(content)
  if (withSameId?.deletedAt === null || subject === null) return withSameId
  return liveRecords(records).find((record) => subjectOf(record.content) === subject) ?? withSameId
}

/** Identifies what the record is about. Null if a recipe may have several records about the same thing. */
function subjectOf(content: RecipeRecordContent): string | null {
  switch (content.kind) {
    case 'selection':
      return content.kind
    case 'personal_change': {
      const { kind, sourceRevisionId, target } = content
      const line = 'id' in target ? target.id : null
      return JSON.stringify([kind, sourceRevisionId, target.type, line])
    }
    case 'carry_over': {
      const { kind, fromVersionId, toVersionId, entries } = content
      return JSON.stringify([kind, fromVersionId, toVersionId, entries.map((one) => one.changeId)])
    }
    case 'issue_acknowledgment': {
      const { kind, sourceRevisionId, field, reason } = content
      return JSON.stringify([kind, sourceRevisionId, field, reason])
    }
    case 'nutrition_evidence':
    case 'ingredient_measurement': {
      const { kind, sourceRevisionId, ingredientId } = content
      return JSON.stringify([kind, sourceRevisionId, ingredientId])
    }
    default:
      return null
  }
}

type Change = {
  action: RecipeActionPayload
  records: readonly RecipeRecord[]
  savedId: string | undefined
}

function rebaseContent(
  current: RecipeRecordContent,
  wanted: RecipeRecordContent,
  change: Change,
): RecipeRecordContent {
  if (wanted.kind === 'selection' && current.kind === 'selection') {
    return rebaseSelection(current, wanted, change)
  }
  if (wanted.kind === 'carry_over' && current.kind === 'carry_over') {
    return withAnswersOf(current, wanted)
  }
  if (wanted.kind === 'personal_change' && current.kind === 'personal_change') {
    return { ...wanted, target: mergeLine(current.target, wanted, change) }
  }
  return wanted
}

/**
 * If both devices changed the same line, keeps what the other one changed in fields that this change left as they were.
 * For example, deleting an ingredient also changes the steps that use it, but must not undo a correction of their text.
 */
function mergeLine(
  theirs: ChangeTarget,
  { sourceRevisionId, target: mine }: PersonalChange,
  { action, records, savedId }: Change,
): ChangeTarget {
  if (!('id' in mine && 'id' in theirs) || !mine.value || !theirs.value) return mine
  const seen = action.recipePrecondition?.records.find(({ id }) => id === savedId)
  const seenTarget = recipePersonalChangeSchema.safeParse(seen?.content).data?.target
  const version = versionsOf(records).find(({ id }) => id === sourceRevisionId)
  const asRead = version && linesOf(version.content, mine.type).find(({ id }) => id === mine.id)
  const before = seenTarget && 'id' in seenTarget ? seenTarget.value : asRead
  if (!before) return mine
  const [after, was]: Record<string, unknown>[] = [mine.value, before]
  const changed = Object.keys({ ...was, ...after })
    .filter((field) => !isSameValue(after?.[field], was?.[field]))
    .map((field) => [field, after?.[field]])
  return { ...mine, value: { ...theirs.value, ...Object.fromEntries(changed) } }
}

function rebaseSelection(
  current: RecipeSelection,
  wanted: RecipeSelection,
  { action, records }: Change,
): RecipeSelection {
  const selectionBefore = action.recipePrecondition?.records.find(
    ({ content, deleted }) => !deleted && content.kind === 'selection',
  )
  const choosesVersion =
    selectionBefore && selectionBefore.content.sourceRevisionId !== wanted.sourceRevisionId
  if (choosesVersion) return wanted
  const parts = action.operations.filter((part) => part.entity === 'recipe_record').map(contentOf)
  const changesYield = parts.some(
    (part) => part.kind === 'personal_change' && part.target.type === 'yield',
  )
  if (changesYield) return { ...wanted, sourceRevisionId: current.sourceRevisionId }
  // When a recipe is edited, its selection is written too, but only to reset the weight of the finished dish.
  if (parts.length > 1) return { ...current, finishedWeight: null }
  const { sourceRevisionId } = current
  const servings = yieldShown(current, records)
  // Even without servings, `wanted` can contain a new weight of the finished dish.
  if (!wanted.cookingServings && !servings) return { ...wanted, sourceRevisionId }
  if (!wanted.cookingServings || !servings) return current
  return { ...wanted, sourceRevisionId, batchScale: wanted.cookingServings / servings }
}

function yieldShown(
  { sourceRevisionId }: RecipeSelection,
  records: readonly RecipeRecord[],
): number | null {
  const version = versionsOf(records).find(({ id }) => id === sourceRevisionId)
  if (!version) return null
  return withSavedChanges(version.content, savedChangesOf(records, sourceRevisionId)).yield
}

/** Adds the answers in `wanted` to the questions that `current` hasn't answered yet. */
function withAnswersOf(current: CarryOver, wanted: CarryOver): CarryOver {
  const answered = new Map(wanted.entries.map((entry) => [entry.changeId, entry]))
  return {
    ...current,
    seenAt: current.seenAt ?? wanted.seenAt,
    entries: current.entries.map((entry) =>
      entry.answer === null ? (answered.get(entry.changeId) ?? entry) : entry,
    ),
  }
}
