import { compareTexts } from '../../values/compareTexts'
import type { RecipeRecord, RecipeRecordContent } from './recordContents'

type Kind = RecipeRecordContent['kind']
type OfKind<Record, K extends Kind> = Record & {
  content: Extract<RecipeRecordContent, { kind: K }>
}

/** Newest first. */
export function liveRecords<Record extends RecipeRecord>(records: readonly Record[]): Record[] {
  return records
    .filter(({ deletedAt }) => deletedAt === null)
    .toSorted(
      (a, b) =>
        compareTexts(b.updatedAt, a.updatedAt) ||
        // Earlier servers added an older recipe's first two versions at the same time.
        Number(isFirstVersion(a)) - Number(isFirstVersion(b)) ||
        compareTexts(b.id, a.id),
    )
}

const isFirstVersion = ({ content }: RecipeRecord) => content.kind === 'legacy_revision'

/** Newest first. If a recipe should only have one record of a kind, use the first. */
export function liveRecordsOf<Record extends RecipeRecord, K extends Kind>(
  records: readonly Record[],
  ...kinds: readonly K[]
): OfKind<Record, K>[] {
  return liveRecords(records).filter((record): record is OfKind<Record, K> =>
    kinds.some((kind) => kind === record.content.kind),
  )
}

/** The versions of a recipe. Newest first. */
export function versionsOf<Record extends RecipeRecord>(records: readonly Record[]) {
  return liveRecordsOf(records, 'source_revision', 'legacy_revision')
}
