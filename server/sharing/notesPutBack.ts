/*
 * Takes a list of member, note and fendle before the callback runs, then sorts its entries into
 * counts by the filings, notes and rights found afterwards.
 */
import type { AccountId } from '@fendles/core/ids/recordId'
import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import type { NotesPutBack } from '@fendles/core/wire/sharing'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { takenOff } from './membersNotes'
import { fendleRights } from './rights'

/** Counts what becomes of the members' notes while `restore` lets them in again. */
export function notesPutBack(
  { db, account: owner }: { db: Database; account: AccountId },
  restore: () => void,
): NotesPutBack {
  const before = takenOff(db, owner)
  restore()
  const counts = { restored: 0, kept: 0, deleted: 0, writerNotBack: 0, fendleGone: 0 }
  for (const { account, note, fendle } of before) {
    const rows = accountRows(db, account)
    // A missing filing gives undefined, not null, so it counts as not back.
    const isBack = rows.find(noteFilings, pairId(note, fendle))?.deleted_at === null
    const isMember = fendleRights(db, account, fendle) !== null
    // The first matching case wins, so a deleted note on a vanished fendle adds only to `deleted`.
    // A missing note row also counts as deleted, because undefined differs from null.
    if (isBack) counts[isMember ? 'restored' : 'kept']++
    else if (rows.find(notes, note)?.deleted_at !== null) counts.deleted++
    else if (fendleRights(db, owner, fendle) === null) counts.fendleGone++
    else if (!isMember) counts.writerNotBack++
  }
  return counts
}
