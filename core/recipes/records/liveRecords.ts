import { compareTexts } from '../../values/compareTexts'
import type { RecipeRecord, RecipeRecordContent } from './recordContents'

type Kind = RecipeRecordContent['kind']
type OfKind<Record, K extends Kind> = Record & {
  content: Extract<RecipeRecordContent, { kind: K }>
}

/** The records that aren't deleted, newest first. */
export function liveRecords<Record extends RecipeRecord>(records: readonly Record[]): Record[] {
  return records
    .filter(({ deletedAt }) => deletedAt === null)
    .toSorted((a, b) => compareTexts(b.updatedAt, a.updatedAt) || compareTexts(b.id, a.id))
}

/**
 * The records of some kinds that aren't deleted, newest first. If a recipe should only have one of a kind, use the
 * first.
 */
export function liveRecordsOf<Record extends RecipeRecord, K extends Kind>(
  records: readonly Record[],
  ...kinds: readonly K[]
): OfKind<Record, K>[] {
  return liveRecords(records).filter((record): record is OfKind<Record, K> =>
    kinds.some((kind) => kind === record.content.kind),
  )
}
