import type { AccountId, FendleId } from '@fendles/core/ids/recordId'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { isThereSql } from '../storage/accountGuards'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { FENDLE_PEOPLE_SQL } from './rights'
import { AT_ONCE, type Settling } from './settling'
import { UNDO_MS } from './shares'
import { IS_UNMOVED_SQL, moveOn, TAKEN_OFF_SQL, type TakenOff } from './takenOffNotes'

/** Somebody with notes on somebody else's fendle. */
export type Writer = { account: AccountId; fendle: FendleId }

// From the few fendles of one person to the notes of others: the other way round, SQLite would look
// through whole libraries.
const WRITERS_SQL = Sql`
  SELECT m.member AS account, c.id AS fendle
  FROM (SELECT DISTINCT member FROM shares
    WHERE account = ?1 AND kind = 'fendle' AND member IS NOT NULL) AS m
  CROSS JOIN categories AS c
  WHERE c.account = ?1
    AND EXISTS (SELECT 1 FROM item_categories AS f
      WHERE f.account = m.member AND f.category_id = c.id AND f.deleted_at IS NULL)
    AND NOT EXISTS (SELECT 1 FROM categories WHERE account = m.member AND id = c.id)`

const ALLOWED_SQL = Sql`WITH RECURSIVE
  wanted_fendles (id) AS (SELECT id FROM categories WHERE account = ?1), ${FENDLE_PEOPLE_SQL}
  SELECT s.member AS account, a.fendle, min(s.created_at) AS since FROM above_fendles a
    JOIN shares s ON s.target = a.id AND s.kind = 'fendle' AND s.account = a.owner
    WHERE a.owner = ?1 AND s.notes_stay AND s.member IS NOT NULL GROUP BY a.fendle, s.member`

/** What the owner took off by hand is theirs to put back. */
export const OF_OWNER_SQL = Sql`fendle IN (SELECT id FROM categories WHERE account = ?) AND NOT by_owner`
const OF_WRITER_SQL = Sql`account = ? AND fendle = ? AND NOT by_owner`

const LEAVE_SQL = Sql`INSERT INTO taken_off_notes
    (account, note, fendle, taken_at, membership_revision, went_to_inbox, by_owner, step)
  SELECT account, item_id, category_id, ?, 0, 0, 0, 'leaving' FROM item_categories
    WHERE account = ? AND category_id = ? AND deleted_at IS NULL
  ON CONFLICT DO UPDATE SET taken_at = excluded.taken_at, by_owner = 0, step = 'leaving'
    WHERE step <> 'leaving'`

// One that hasn’t left yet returns too, without moving.
const RETURN_SQL = Sql`UPDATE taken_off_notes AS t SET step = 'returning'
  WHERE ${OF_WRITER_SQL} AND taken_at >= ? AND ${IS_UNMOVED_SQL}`

const STAY_OFF_SQL = Sql`UPDATE taken_off_notes SET step = 'off', taken_at = ?
  WHERE ${OF_WRITER_SQL} AND step = 'returning'`

const UNDER_WAY_SQL = Sql`${TAKEN_OFF_SQL}
  WHERE ${OF_OWNER_SQL} AND step <> 'off' AND ${isThereSql(Sql`t.account`)} LIMIT ?`

/**
 * Takes members' notes off the fendles of an owner who no longer shares them, and puts them back
 * when that is undone in time. A note that loses its last fendle so goes to its writer's Inbox; one
 * that its writer moved since stays where it is. Of many notes, this only writes down which ones
 * leave or return, and each does so a moment later. Gives the writers whose notes stay or return.
 */
export function settleMembersNotes(settling: Settling, owner: AccountId): Writer[] {
  const { db } = settling
  const now = Date.now()
  const old = Sql`DELETE FROM taken_off_notes WHERE taken_at < ? AND step = 'off'`
  prepared(db, old).run(now - UNDO_MS)
  const allowedSince = writersAllowed(db, owner)

  const writers = prepared(db, WRITERS_SQL).all(owner) as Writer[]
  const staying = writers.filter(allowedSince)
  for (const { account, fendle } of writers.filter((one) => !allowedSince(one))) {
    prepared(db, LEAVE_SQL).run(now, account, fendle)
  }

  const takenOff = Sql`SELECT DISTINCT account, fendle FROM taken_off_notes WHERE ${OF_OWNER_SQL}`
  for (const writer of prepared(db, takenOff).all(owner) as Writer[]) {
    const { account, fendle } = writer
    const since = allowedSince(writer)
    if (!since) {
      // The end was undone, but now they are out again.
      prepared(db, STAY_OFF_SQL).run(now, account, fendle)
      continue
    }
    // Somebody who is asked anew, after they left, brings nothing back unasked.
    if (prepared(db, RETURN_SQL).run(account, fendle, since).changes > 0) staying.push(writer)
  }

  const underWay = prepared(db, UNDER_WAY_SQL).all(owner, AT_ONCE + 1) as TakenOff[]
  if (underWay.length <= AT_ONCE) moveOn(settling, underWay)
  return staying
}

/** Says since when a writer's notes may lie on a fendle: from their first invitation on. */
export function writersAllowed(
  db: Database,
  owner: AccountId,
): (writer: Writer) => number | undefined {
  const allowed = prepared(db, ALLOWED_SQL).all(owner) as (Writer & { since: string })[]
  const times = allowed.map(
    ({ account, fendle, since }) => [pairId(account, fendle), Date.parse(since)] as const,
  )
  const since = new Map(times)
  return ({ account, fendle }) => since.get(pairId(account, fendle))
}
