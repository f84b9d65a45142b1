import type { AccountId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { RestoredNotes } from '@fendles/core/wire/sharing'
import { liveFendle } from '../operations/fendleTwins'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { findAllowedWriters, type Writer } from './membersNotes'
import { fendleRights } from './rights'
import { MAY_RETURN_SQL } from './takenOffNotes'

type TakenOffCount = Writer & {
  taken_at: number
  may_return: 0 | 1
  is_deleted: 0 | 1
  count: number
}

// Members may have deleted notes long before the sharing stopped. These aren't counted.
const COUNTS_SQL = Sql`SELECT t.account, fendle, taken_at, ${MAY_RETURN_SQL} AS may_return,
    i.id IS NULL OR i.deleted_at IS NOT NULL AS is_deleted, count(*) AS count
  FROM taken_off_notes AS t LEFT JOIN items AS i ON i.account = t.account AND i.id = t.note
  WHERE fendle IN (SELECT id FROM categories WHERE account = ?) AND NOT by_owner
    AND taken_at >= (SELECT max(ended_at) FROM shares WHERE ending_id = ?)
    AND ifnull(unixepoch(i.deleted_at, 'subsec') * 1000 >= taken_at, TRUE)
  GROUP BY 1, 2, 3, 4, 5`

/**
 * Calls `restore`, which gives members access to a fendle again. Counts what happens to the notes
 * that were removed from the fendle when sharing was stopped. If there are many notes, the server
 * puts them back a moment later, but they are already counted as restored.
 */
export function countRestoredNotes(
  { db, account: owner }: { db: Database; account: AccountId },
  { endingId = null, restore }: { endingId?: string | null; restore(): void },
): RestoredNotes {
  const takenOff = prepared(db, COUNTS_SQL).all(owner, endingId) as TakenOffCount[]
  restore()
  const ids = [...new Set(takenOff.map(({ fendle }) => fendle))]
  const allowedSince = findAllowedWriters(db, { owner, ids })
  // `kept` counts notes that are back although their writers had left the fendle before.
  const counts = { restored: 0, kept: 0, deleted: 0, writerNotBack: 0, fendleGone: 0 }
  for (const notes of takenOff) {
    const since = allowedSince(notes)
    const mayReturn = notes.may_return && since && since <= notes.taken_at
    const isMember = fendleRights(db, notes.account, notes.fendle) !== null
    if (notes.is_deleted) counts.deleted += notes.count
    else if (mayReturn) counts[isMember ? 'restored' : 'kept'] += notes.count
    else if (!liveFendle(accountRows(db, owner), notes.fendle)) counts.fendleGone += notes.count
    else if (!isMember) counts.writerNotBack += notes.count
    // The others aren't counted, because members have moved or changed them since.
  }
  return counts
}
