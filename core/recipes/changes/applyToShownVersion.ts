import { carriedFact } from '../nutrition/carriedFact'
import { ingredientFactId } from '../nutrition/ingredientFactId'
import { liveRecordsOf, versionsOf } from '../records/liveRecords'
import type {
  CarryOver,
  ChangeTarget,
  IngredientMeasurement,
  NutritionEvidence,
  RecipeRecord,
  RecipeRecordContent,
  RecipeVersion,
} from '../records/recordContents'
import { savedChangesOf, withSavedChanges } from '../records/savedChanges'
import { contentOf, type RecordPart, savedRecordFor } from './rebaseRecord'

/**
 * If the recipe's source was read again while a change was queued, also applies the change to the new version. If a
 * correction doesn't fit there, the person is asked about it. The earlier version keeps the change, so the person can go
 * back to that version.
 */
export function applyToShownVersion(
  part: RecordPart,
  records: readonly RecipeRecord[],
  newId: () => string,
): RecordPart[] {
  const content = contentOf(part)
  const isFact = content.kind === 'nutrition_evidence' || content.kind === 'ingredient_measurement'
  if (content.kind !== 'personal_change' && !isFact) return []
  const versions = versionsOf(records)
  const [selection] = liveRecordsOf(records, 'selection')
  const changed = versions.find(({ id }) => id === content.sourceRevisionId)
  const shown = versions.find(({ id }) => id === selection?.content.sourceRevisionId)
  if (!changed || !shown || shown.createdAt <= changed.createdAt) return []

  const newRecord = (newContent: RecipeRecordContent, entityId = newId()): RecordPart => ({
    ...part,
    entityId,
    payload: { ...part.payload, content: newContent },
  })
  if (isFact) {
    const fact = part.op === 'delete' ? null : factOn(shown, { changed, fact: content, records })
    return fact ? [newRecord(fact, ingredientFactId(fact))] : []
  }
  const { target } = content
  if (fits(target, changed.content, shown.content)) {
    return [newRecord({ ...content, sourceRevisionId: shown.id })]
  }
  const changeId = savedRecordFor(part.entityId, content, records)?.id
  const isAsked = liveRecordsOf(records, 'carry_over').some(
    ({ content: { toVersionId, entries } }) =>
      toVersionId === shown.id && entries.some((entry) => entry.changeId === changeId),
  )
  // If the person deleted the line or undid their change to it, there is nothing to ask, because
  // the new version doesn't have the line.
  const isMoot = part.op === 'delete' || ('value' in target && target.value === null)
  if (!changeId || isAsked || isMoot) return []
  const question: CarryOver = {
    kind: 'carry_over',
    fromVersionId: changed.id,
    toVersionId: shown.id,
    status: 'done',
    seenAt: null,
    entries: [{ changeId, outcome: 'not_carried', reason: 'line_gone', answer: null }],
  }
  return [newRecord(question)]
}

type Version = { id: string; content: RecipeVersion }

type Entered = {
  fact: NutritionEvidence | IngredientMeasurement
  /** The version that the person entered it for. */
  changed: Version
  records: readonly RecipeRecord[]
}

/** The food or weight that the person entered for an ingredient, as applied to the version shown. */
function factOn(shown: Version, { fact, changed, records }: Entered) {
  const before = withSavedChanges(changed.content, fact.personalChanges)
  const changes = savedChangesOf(records, shown.id)
  const { ingredients } = withSavedChanges(shown.content, changes)
  return carriedFact(fact, {
    before: before.ingredients.find(({ id }) => id === fact.ingredientId),
    to: { versionId: shown.id, ingredients, changes },
  })
}

/** False if only the earlier version has the line. Lines that the person added are in neither. */
function fits(target: ChangeTarget, changed: RecipeVersion, shown: RecipeVersion): boolean {
  if (!('id' in target)) return true
  const isIn = ({ ingredients, steps, equipment }: RecipeVersion) =>
    [...ingredients, ...steps, ...equipment].some(({ id }) => id === target.id)
  return isIn(shown) || !isIn(changed)
}
