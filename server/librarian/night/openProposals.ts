/*
 * Reads the undecided proposals from one source, and reduces a stored proposal to what still
 * holds. `stillTrue` compares what was recorded with the act to the current rows: a changed fendle
 * ends the whole proposal, while a changed note is merely taken out of a cluster. It returns one
 * act or none, as a list, and writes nothing.
 */
import { fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { ChangeSetSource } from '@fendles/core/wire/librarian'
import { liveFendle } from '../../operations/fendleTwins'
import type { AccountRows } from '../../storage/accountRows'
import { librarian_acts } from '../../storage/serverTables'
import { someFields } from '../acts/changes'
import { filingsOf, isSameFilings } from '../acts/filings'
import {
  type Because,
  noteIdsOf,
  type ProposedAct,
  readAct,
  readSeen,
  type StoredAct,
} from '../acts/proposedAct'

const OPEN_SQL = Sql`"status" = 'proposed' AND "change_set_id" IN
  (SELECT "id" FROM change_sets WHERE "account" = librarian_acts."account" AND "source" = ?)`

/** What was proposed earlier and nobody has decided about. */
export function openProposals(rows: AccountRows, source: ChangeSetSource): StoredAct[] {
  return rows.where(librarian_acts, OPEN_SQL, source)
}

/** What is left of a proposal: nothing about notes and fendles that were changed since. */
export function stillTrue(rows: AccountRows, stored: StoredAct): ProposedAct[] {
  const act = readAct(stored)
  const seen = readSeen(stored)
  for (const [id, fields] of Object.entries(seen.fendles ?? {})) {
    const fendle = rows.find(fendles, id)
    // A missing fendle gives undefined, which isn't null either, so it ends the proposal just as a
    // deleted one does.
    if (fendle?.deleted_at !== null) return []
    // Only the recorded fields count. The texts are equal only if the keys come in the same order
    // too.
    if (JSON.stringify(someFields(fendle, Object.keys(fields))) !== JSON.stringify(fields))
      return []
  }
  const noteIds = noteIdsOf(act)
  const sameIds = noteIds.filter((id) => {
    const filings = filingsOf(rows, { kind: 'note', id })
    return (
      rows.find(notes, id)?.deleted_at === null && isSameFilings(filings, seen.notes?.[id] ?? [])
    )
  })
  // Acts that are about no notes at all must get past this, hence the first condition.
  if (noteIds.length > 0 && sameIds.length === 0) return []
  const because: Because | undefined = stored.because ? JSON.parse(stored.because) : undefined
  if (act.opType === 'file_cluster') {
    const parentId = 'parentId' in act.payload ? act.payload.parentId : null
    if (parentId && !liveFendle(rows, parentId)) return []
    // If 2 of 5 notes were filed elsewhere since, the cluster goes on with the other 3.
    return [{ ...act, payload: { ...act.payload, itemIds: sameIds }, because } as ProposedAct]
  }
  // One target that is gone ends the move, even if its other targets are still there.
  if (act.opType === 'move_item' && !act.payload.categoryIds.every((id) => liveFendle(rows, id))) {
    return []
  }
  return [{ ...act, because }]
}
