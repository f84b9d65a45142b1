import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { accountExistsSql } from '../storage/accountGuards'
import { IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { FENDLE_PEOPLE_SQL, LETS_NOTES_STAY_SQL } from './rights'
import { MAX_NOTES_IN_REQUEST, type OwnFendles, type SharingUpdate } from './sharingUpdate'
import {
  forgetOldMoves,
  MAY_RETURN_SQL,
  moveMarkedNotes,
  TAKEN_OFF_SQL,
  type TakenOff,
} from './takenOffNotes'

/**
 * Selects the accounts that have rows about these fendles: the owner, everybody who can see them, and people who wrote
 * notes there. `fendleIds` is a JSON array.
 */
export function knownToSql(fendleIds: Sql): Sql {
  return Sql`SELECT account FROM shared_fendle_access WHERE id IN (SELECT value FROM json_each(${fendleIds}))
    UNION SELECT account FROM share_people WHERE fendle_id IN (SELECT value FROM json_each(${fendleIds}))`
}

/** Somebody who has notes on somebody else's fendle. */
export type Writer = { account: AccountId; fendle: FendleId }

// Starts from the owner's few fendles and looks for other people's notes on them. In the other order, SQLite would
// search whole libraries. If the owner has deleted their account, there are no shares left, but `knownToSql` still
// finds the writers.
const WRITERS_SQL = Sql`
  SELECT m.account, c.id AS fendle
  FROM (SELECT member AS account FROM shares
    WHERE account = ?1 AND kind = 'fendle' AND member IS NOT NULL
    UNION ${knownToSql(Sql`?2`)}) AS m
  CROSS JOIN json_each(?2) AS wanted CROSS JOIN categories AS c
  WHERE c.account = ?1 AND c.id = wanted.value
    AND EXISTS (SELECT 1 FROM item_categories AS f
      WHERE f.account = m.account AND f.category_id = c.id AND f.deleted_at IS NULL)
    AND NOT EXISTS (SELECT 1 FROM categories WHERE account = m.account AND id = c.id)`

const ALLOWED_SQL = Sql`WITH RECURSIVE
  wanted_fendles (id) AS (SELECT value FROM json_each(?2)), ${FENDLE_PEOPLE_SQL}
  SELECT s.member AS account, a.fendle, min(s.created_at) AS since
    FROM above_fendles a JOIN shares s ON ${LETS_NOTES_STAY_SQL}
    WHERE a.owner = ?1 AND s.member IS NOT NULL GROUP BY a.fendle, s.member`

// Notes that the owner removed by hand (`by_owner`) don't return automatically.
const ON_FENDLES_SQL = Sql`fendle ${IS_ONE_OF_SQL} AND NOT by_owner`
const OF_WRITER_SQL = Sql`account = ? AND fendle = ? AND NOT by_owner`

// Marks a writer's notes to be taken off the fendle.
const LEAVE_SQL = Sql`INSERT INTO taken_off_notes
    (account, note, fendle, taken_at, membership_revision, went_to_inbox, by_owner, step)
  SELECT account, item_id, category_id, ?, 0, 0, 0, 'leaving' FROM item_categories
    WHERE account = ? AND category_id = ? AND deleted_at IS NULL
  ON CONFLICT DO UPDATE SET taken_at = excluded.taken_at, membership_revision = 0, by_owner = 0,
    step = 'leaving'
    WHERE step <> 'leaving'`

// Marks a writer's notes to be put back. Those that haven't left the fendle yet just stay there.
const RETURN_SQL = Sql`UPDATE taken_off_notes AS t SET step = 'returning'
  WHERE ${OF_WRITER_SQL} AND taken_at >= ? AND ${MAY_RETURN_SQL}`

// Skips notes that were changed since, because a later `taken_at` would hide that.
const STAY_OFF_SQL = Sql`UPDATE taken_off_notes AS t SET step = 'off', taken_at = ?
  WHERE ${OF_WRITER_SQL} AND step = 'returning' AND ${MAY_RETURN_SQL}`

const CHANGED_WHILE_LEAVING_SQL = Sql`${TAKEN_OFF_SQL}
  WHERE ${OF_WRITER_SQL} AND step = 'leaving' AND NOT ${MAY_RETURN_SQL}`

const UNDER_WAY_SQL = Sql`${TAKEN_OFF_SQL}
  WHERE ${ON_FENDLES_SQL} AND step <> 'off' AND ${accountExistsSql(Sql`t.account`)} LIMIT ?`

/**
 * Removes members' notes from fendles that are no longer shared. A note that is on no other fendle
 * goes to its writer's Inbox. If the owner undoes this in time, the notes return, except those that
 * the writer has moved or changed since. If there are many notes, this only marks them, and they are moved a
 * moment later. Returns the writers whose notes stay or return.
 */
export function updateMembersNotes(update: SharingUpdate, fendles: OwnFendles): Writer[] {
  const { db } = update
  const ids = JSON.stringify(fendles.ids)
  const now = Date.now()
  forgetOldMoves(db)
  const allowedSince = findAllowedWriters(db, fendles)

  const writers = prepared(db, WRITERS_SQL).all(fendles.owner, ids) as Writer[]
  const staying = writers.filter(allowedSince)
  for (const { account, fendle } of writers.filter((one) => !allowedSince(one))) {
    prepared(db, LEAVE_SQL).run(now, account, fendle)
  }

  const takenOff = Sql`SELECT DISTINCT account, fendle FROM taken_off_notes WHERE ${ON_FENDLES_SQL}`
  for (const writer of prepared(db, takenOff).all(ids) as Writer[]) {
    const { account, fendle } = writer
    const since = allowedSince(writer)
    if (!since) {
      // Notes that were about to return after an undo stay off the fendle.
      prepared(db, STAY_OFF_SQL).run(now, account, fendle)
      continue
    }
    // Notes that were removed before the writer was invited again stay off the fendle.
    if (prepared(db, RETURN_SQL).run(account, fendle, since).changes > 0) staying.push(writer)
    // These can't wait, because the fendle's people have access to it again.
    moveMarkedNotes(
      update,
      prepared(db, CHANGED_WHILE_LEAVING_SQL).all(account, fendle) as TakenOff[],
    )
  }

  const underWay = prepared(db, UNDER_WAY_SQL).all(ids, MAX_NOTES_IN_REQUEST + 1) as TakenOff[]
  if (underWay.length <= MAX_NOTES_IN_REQUEST) moveMarkedNotes(update, underWay)
  return staying
}

/** The returned function tells since when a writer's notes are allowed on a fendle. Undefined if they aren't. */
export function findAllowedWriters(
  db: Database,
  { owner, ids }: OwnFendles,
): (writer: Writer) => number | undefined {
  const allowed = prepared(db, ALLOWED_SQL).all(owner, JSON.stringify(ids)) as (Writer & {
    since: string
  })[]
  const times = allowed.map(
    ({ account, fendle, since }) => [pairId(account, fendle), Date.parse(since)] as const,
  )
  const since = new Map(times)
  return ({ account, fendle }) => since.get(pairId(account, fendle))
}
