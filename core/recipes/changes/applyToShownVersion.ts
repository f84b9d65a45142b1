import { liveRecordsOf } from '../records/liveRecords'
import type {
  CarryOver,
  ChangeTarget,
  RecipeRecord,
  RecipeRecordContent,
  RecipeVersion,
} from '../records/recordContents'
import { contentOf, type RecordPart, savedRecordFor } from './rebaseRecord'

/**
 * If the recipe's source was read again while a change was queued, also applies the change to the new version. If the
 * change doesn't fit there, the person is asked about it. The earlier version keeps the change, so the person can go
 * back to that version.
 */
export function applyToShownVersion(
  part: RecordPart,
  records: readonly RecipeRecord[],
  newId: () => string,
): RecordPart[] {
  const content = contentOf(part)
  if (content.kind !== 'personal_change') return []
  const versions = liveRecordsOf(records, 'source_revision', 'legacy_revision')
  const [selection] = liveRecordsOf(records, 'selection')
  const changed = versions.find(({ id }) => id === content.sourceRevisionId)
  const shown = versions.find(({ id }) => id === selection?.content.sourceRevisionId)
  if (!changed || !shown || shown.createdAt <= changed.createdAt) return []

  const newRecord = (newContent: RecipeRecordContent): RecordPart => ({
    ...part,
    entityId: newId(),
    payload: { ...part.payload, content: newContent },
  })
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

/** False if only the earlier version has the line. Lines that the person added are in neither. */
function fits(target: ChangeTarget, changed: RecipeVersion, shown: RecipeVersion): boolean {
  if (!('id' in target)) return true
  const isIn = ({ ingredients, steps, equipment }: RecipeVersion) =>
    [...ingredients, ...steps, ...equipment].some(({ id }) => id === target.id)
  return isIn(shown) || !isIn(changed)
}
