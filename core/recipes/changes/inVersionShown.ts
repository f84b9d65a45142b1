import { liveRecordsOf } from '../records/liveRecords'
import type {
  CarryOver,
  ChangeTarget,
  RecipeRecord,
  RecipeRecordContent,
  RecipeVersion,
} from '../records/recordContents'
import { contentOf, type RecordPart, savedRecordFor } from './recordAgain'

/**
 * While a change waited, the recipe may have been read again: then it is made in the new version too.
 * Where it doesn't fit, it waits there for the person's answer, like those that the server carried over.
 * It also stays in the version that it was made in, to which they can go back.
 */
export function inVersionShown(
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

  const another = (wanted: RecipeRecordContent): RecordPart => ({
    ...part,
    entityId: newId(),
    payload: { ...part.payload, content: wanted },
  })
  const { target } = content
  if (fits(target, changed.content, shown.content)) {
    return [another({ ...content, sourceRevisionId: shown.id })]
  }
  const changeId = savedRecordFor(part.entityId, content, records)?.id
  const isAsked = liveRecordsOf(records, 'carry_over').some(
    ({ content: { toVersionId, entries } }) =>
      toVersionId === shown.id && entries.some((entry) => entry.changeId === changeId),
  )
  // They had taken the line out, and now the source has too.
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
  return [another(question)]
}

/** Lines keep their ids from reading to reading. One that the person added is in none of them. */
function fits(target: ChangeTarget, changed: RecipeVersion, shown: RecipeVersion): boolean {
  if (!('id' in target)) return true
  const isIn = ({ ingredients, steps, equipment }: RecipeVersion) =>
    [...ingredients, ...steps, ...equipment].some(({ id }) => id === target.id)
  return isIn(shown) || !isIn(changed)
}
