import { liveRecordsOf } from './liveRecords'
import type { RecipeRecord } from './recordContents'

/**
 * New versions that aren't shown automatically, for example because the person's changes couldn't
 * be carried over to them. Leaves out the selected version.
 */
export function apartVersionIdsOf(records: readonly RecipeRecord[]): Set<string> {
  const chosen = new Set(
    liveRecordsOf(records, 'selection').map(({ content }) => content.sourceRevisionId),
  )
  const carryOvers = liveRecordsOf(records, 'carry_over').map(({ content }) => content)
  const savedApart = liveRecordsOf(records, 'source_job').flatMap(({ content }) =>
    content.savedVersionId && !content.apartCleared ? content.savedVersionId : [],
  )
  const notCarriedTo = carryOvers.filter(
    ({ status, apartCleared, fromVersionId, toVersionId }) =>
      status === 'failed' &&
      !apartCleared &&
      toVersionId !== fromVersionId &&
      !carryOvers.some(
        (other) =>
          other.status === 'done' &&
          other.fromVersionId === fromVersionId &&
          other.toVersionId === toVersionId,
      ),
  )
  const apart = [...savedApart, ...notCarriedTo.map(({ toVersionId }) => toVersionId)]
  return new Set(apart.filter((id) => !chosen.has(id)))
}
