import type { RecipeRecord } from '../records/recordContents'
import { contentOf, type RecordPart } from './rebaseRecord'

/** The recipe's records after one part of a change was applied to them. */
export function withRecordPart(
  records: readonly RecipeRecord[],
  part: RecordPart,
  at: string,
): RecipeRecord[] {
  const { entityId: id, op, payload } = part
  const before = records.find((record) => record.id === id)
  const changedRecord = {
    id,
    recipeId: payload.recipeId,
    revision: payload.expectedRevision + 1,
    content: contentOf(part),
    createdAt: before?.createdAt ?? at,
    updatedAt: at,
    deletedAt: op === 'delete' ? at : null,
  }
  return [...records.filter((record) => record.id !== id), changedRecord]
}
