import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { FENDLE_PEOPLE_SQL, NOTE_PEOPLE_SQL } from './rights'
import { UNDO_MS } from './shares'

const FENDLE_IS_SEEN_SQL = Sql`WITH RECURSIVE wanted_fendles (id) AS (VALUES (?)), ${FENDLE_PEOPLE_SQL}
  SELECT 1 FROM fendle_people LIMIT 1`
const NOTE_IS_SEEN_SQL = Sql`WITH RECURSIVE ${NOTE_PEOPLE_SQL} SELECT 1 FROM note_people LIMIT 1`

const SHARED_FENDLES_SQL = Sql`WITH RECURSIVE shared (id) AS (
    SELECT target FROM shares
    WHERE account = ?1 AND kind = 'fendle' AND state IN ('active', 'invited')
    UNION SELECT c.id FROM shared CROSS JOIN categories c ON c.account = ?1 AND c.parent_id = shared.id)
  SELECT id FROM shared`

/** Whether a fendle is shared itself, and not only through the fendle it is in. */
export function isSharedItself(db: Database, fendleId: FendleId): boolean {
  const sql = Sql`SELECT 1 FROM shares
    WHERE target = ? AND kind = 'fendle' AND state IN ('active', 'invited')`
  return prepared(db, sql).get(fendleId) !== undefined
}

/** Whether other people can see the account's notes on a fendle. If it is somebody else's, at least its owner can. */
export function showsToOthers(rows: AccountRows, fendleId: FendleId): boolean {
  return rows.isTaken(fendles, fendleId) || isSharedFendle(rows.db, fendleId)
}

/** Whether anybody except the owner has access to a fendle. */
function isSharedFendle(db: Database, fendleId: FendleId): boolean {
  return prepared(db, FENDLE_IS_SEEN_SQL).get(fendleId) !== undefined
}

/** Whether a restored fendle is no longer shared because it was deleted for over `UNDO_MS`. */
export function hasLostPeople(db: Database, fendleId: FendleId): boolean {
  const sql = Sql`SELECT max(ended_at) AS endedAt FROM shares
    WHERE target = ? AND kind = 'fendle' AND ending = 'deleted'`
  const endedAt = prepared(db, sql).get(fendleId)?.endedAt ?? null
  return (
    endedAt !== null && Number(endedAt) <= Date.now() - UNDO_MS && !isSharedFendle(db, fendleId)
  )
}

export function hasNotesOfOthers({ db, account }: AccountRows, fendleId: FendleId): boolean {
  const sql = Sql`SELECT 1 FROM item_categories
    WHERE category_id = ? AND account <> ? AND deleted_at IS NULL`
  return prepared(db, sql).get(fendleId, account) !== undefined
}

export function isSharedNote(db: Database, noteId: NoteId): boolean {
  return prepared(db, NOTE_IS_SEEN_SQL).get(JSON.stringify([noteId])) !== undefined
}

/**
 * The account's own fendles that somebody else can see or is invited to, including the fendles inside them. The server
 * never files notes on these by itself.
 */
export function ownSharedFendles({ db, account }: AccountRows): Set<FendleId> {
  const shared = prepared(db, SHARED_FENDLES_SQL).all(account) as { id: FendleId }[]
  return new Set(shared.map(({ id }) => id))
}
