import { foldFendleName } from '@fendles/core/fendles/fendleNames'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import { type Cluster, noteIdsOf, type ProposedAct, readAct } from './proposedAct'

/** Leaves out what the person has dismissed or undone before. */
export function withoutTurnedDown(
  rows: AccountRows,
  acts: readonly ProposedAct[],
): readonly ProposedAct[] {
  const decided = rows.where(librarian_acts, Sql`"status" IN ('dismissed', 'undone')`)
  const turnedDownKeys = new Set(
    decided.map(readAct).flatMap((act) => {
      const noteIds = noteIdsOf(act)
      return noteIds.length > 0 ? noteIds.map((id) => keyOf(act, id)) : [keyOf(act, null)]
    }),
  )
  return acts.flatMap((act): ProposedAct[] => {
    // May be suggested again after a while: see `rebuildProposal.ts`.
    if (act.opType === 'rebuild_library') return [act]
    if (act.opType !== 'file_cluster' && act.opType !== 'unfile_items') {
      const [noteId = null] = noteIdsOf(act)
      return turnedDownKeys.has(keyOf(act, noteId)) ? [] : [act]
    }
    const itemIds = act.payload.itemIds.filter((id) => !turnedDownKeys.has(keyOf(act, id)))
    if (itemIds.length === 0) return []
    return [{ ...act, payload: { ...act.payload, itemIds } } as ProposedAct]
  })
}

/** Two acts have the same key if turning down one also rules out the other. `noteId` is null for acts without notes. */
function keyOf(act: ProposedAct, noteId: NoteId | null): string {
  const { opType, payload } = act
  switch (opType) {
    case 'move_item':
    case 'set_item_categories':
      return `${noteId} on ${payload.categoryIds.toSorted().join()}`
    case 'file_cluster':
      return `${noteId} on ${clusterKey(payload)}`
    case 'create_category':
      return `new ${foldFendleName(payload.name)}`
    // Ignores the text: a fendle whose description was turned down isn't asked about again.
    case 'write_category_description':
      return `describe ${payload.categoryId}`
    // Ignores the direction: after "A into B" was turned down, "B into A" isn't suggested either.
    case 'merge_categories':
      return `merge ${pairOf(payload.sourceCategoryId, payload.targetCategoryId)}`
    case 'reparent_category':
      return `move ${pairOf(payload.categoryId, payload.parentId)}`
    default:
      return `${opType} ${noteId ?? JSON.stringify(payload)}`
  }
}

const pairOf = (...ids: (FendleId | null)[]) => ids.toSorted().join()

function clusterKey(cluster: Cluster): FendleId | string {
  return 'existingCategoryId' in cluster
    ? cluster.existingCategoryId
    : // Ignores the name, so that the same notes aren't offered another new fendle every night.
      'a new fendle'
}
