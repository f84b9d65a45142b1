import { isoNow } from '@fendles/core/dates/rowTime'
import { DAY_MS } from '@fendles/core/dates/zones'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../../storage/accountRows'
import { prepared } from '../../storage/prepared'
import { librarian_acts } from '../../storage/serverTables'
import { notesInInbox } from './notesInInbox'

/** Don't suggest a rebuild again for this long after a suggestion that the person has answered. */
const PAUSE_MS = 30 * DAY_MS

const MIN_INBOX_NOTES = 30
/** A rebuild is only suggested if at least this share of all notes is on no fendle except the Inbox. */
const MIN_INBOX_SHARE = 1 / 3

const OF_KIND_SQL = Sql`"op_type" = 'rebuild_library'`

export function* isInboxTooFull(rows: AccountRows): Generator<undefined, boolean> {
  const countSql = Sql`SELECT count(*) AS notes FROM items
    WHERE account = ? AND deleted_at IS NULL AND parent_item_id IS NULL`
  const all = Number(prepared(rows.db, countSql).get(rows.account)?.notes)
  const limit = Math.max(MIN_INBOX_NOTES, all * MIN_INBOX_SHARE)
  let waiting = 0
  for (const noteId of notesInInbox(rows)) {
    if (noteId !== null) waiting++
    if (waiting >= limit) return true
    yield
  }
  return false
}

export function mayProposeRebuild(rows: AccountRows): boolean {
  const since = isoNow(new Date(Date.now() - PAUSE_MS))
  // "declined": withdrawn by the server. A suggestion that the person turns down is "dismissed".
  const answered = Sql`${OF_KIND_SQL} AND "status" NOT IN ('proposed', 'declined') AND "created_at" > ?`
  return rows.where(librarian_acts, answered, since).length === 0
}

/** Marks an open suggestion as accepted, even if the person didn't use it to start the rebuild. */
export function markRebuildStarted(rows: AccountRows): void {
  rows.updateWhere(
    librarian_acts,
    { status: 'applied' },
    Sql`${OF_KIND_SQL} AND "status" = 'proposed'`,
  )
}
