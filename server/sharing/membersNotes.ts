import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { inboxIdOf } from '../operations/fendleDeletion'
import {
  fendlesOfNote,
  fileNote,
  raiseMembershipRevision,
  takeNoteOff,
} from '../operations/noteFilings'
import type { ChangeContext } from '../operations/outcome'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { FENDLE_PEOPLE_SQL } from './rights'
import type { Settling } from './settling'
import { UNDO_MS } from './shares'

/** A member's note that lies on somebody else's fendle, or did until its sharing ended. */
type MemberNote = { account: AccountId; note: NoteId; fendle: FendleId }

/** Somebody whose notes may lie on a fendle, from the time of their first invitation on. */
type Writer = { fendle: FendleId; member: AccountId; since: string }

type TakenOff = MemberNote & {
  taken_at: number
  /** Of the note's fendles. Once it has changed, the writer chose another place. */
  membership_revision: number
  went_to_inbox: 0 | 1
  /** The owner took this one note off, so it comes back only if they put it back. */
  by_owner: 0 | 1
}

export function createTakenOffNotes(db: Database): void {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS taken_off_notes (
    account TEXT NOT NULL, note TEXT NOT NULL, fendle TEXT NOT NULL, taken_at INTEGER NOT NULL,
    membership_revision INTEGER NOT NULL, went_to_inbox INTEGER NOT NULL,
    by_owner INTEGER NOT NULL, PRIMARY KEY (account, note, fendle)) STRICT`)
}

// From the few fendles of one person to the few notes of others: the other way round, SQLite would
// look through whole libraries.
const ON_FENDLES_SQL = Sql`
  SELECT f.account, f.item_id AS note, f.category_id AS fendle
  FROM (SELECT DISTINCT member FROM shares
    WHERE account = ?1 AND kind = 'fendle' AND member IS NOT NULL) AS m
  CROSS JOIN categories AS c CROSS JOIN item_categories AS f
  WHERE c.account = ?1 AND f.account = m.member AND f.category_id = c.id AND f.deleted_at IS NULL
    AND NOT EXISTS (SELECT 1 FROM categories WHERE account = f.account AND id = c.id)`

const WRITERS_SQL = Sql`WITH RECURSIVE
  wanted_fendles (id) AS (SELECT id FROM categories WHERE account = ?1), ${FENDLE_PEOPLE_SQL}
  SELECT a.fendle, s.member, min(s.created_at) AS since FROM above_fendles a
    JOIN shares s ON s.target = a.id AND s.kind = 'fendle' AND s.account = a.owner
    WHERE a.owner = ?1 AND s.notes_stay AND s.member IS NOT NULL GROUP BY a.fendle, s.member`

const TAKEN_OFF_SQL = Sql`SELECT t.* FROM taken_off_notes t
  JOIN categories c ON c.account = ? AND c.id = t.fendle WHERE t.taken_at > ? AND NOT t.by_owner`

const TAKEN_OFF_BY_OWNER_SQL = Sql`SELECT t.* FROM taken_off_notes t
  JOIN categories c ON c.account = ? AND c.id = t.fendle AND c.deleted_at IS NULL
  WHERE t.note = ? AND t.taken_at > ? AND t.by_owner`

/**
 * Takes members' notes off the fendles of an owner who no longer shares them, and puts them back
 * when that is undone in time. A note that loses its last fendle so goes to its writer's Inbox; one
 * that its writer moved since stays where it is. Gives the notes that lie there now.
 */
export function settleMembersNotes(settling: Settling, owner: AccountId): MemberNote[] {
  const { db } = settling
  prepared(db, Sql`DELETE FROM taken_off_notes WHERE taken_at < ?`).run(Date.now() - UNDO_MS)
  const writers = prepared(db, WRITERS_SQL).all(owner) as Writer[]
  const since = new Map(writers.map((one) => [pairId(one.member, one.fendle), one.since]))
  const allowedSince = ({ account, fendle }: MemberNote) => since.get(pairId(account, fendle))

  const lying = prepared(db, ON_FENDLES_SQL).all(owner) as MemberNote[]
  for (const one of lying) if (!allowedSince(one)) takeOff(settling, one)
  const back = takenOff(db, owner).filter((one) => {
    const allowed = allowedSince(one)
    // Somebody who is asked anew, after they left, brings nothing back unasked.
    return allowed && Date.parse(allowed) <= one.taken_at && putBack(settling, one)
  })
  return [...lying.filter(allowedSince), ...back]
}

/** What came off an owner's fendles so lately that it can go back. */
export function takenOff(db: Database, owner: AccountId): TakenOff[] {
  return prepared(db, TAKEN_OFF_SQL).all(owner, Date.now() - UNDO_MS) as TakenOff[]
}

/** What the owner of fendles took off them by hand, one note that they can still put back. */
export function takenOffByOwner(db: Database, owner: AccountId, note: NoteId): TakenOff[] {
  return prepared(db, TAKEN_OFF_BY_OWNER_SQL).all(owner, note, Date.now() - UNDO_MS) as TakenOff[]
}

export function takeOff(
  settling: Settling,
  { account, note, fendle }: MemberNote,
  { byOwner } = { byOwner: false },
): void {
  const context = writerContext(settling, account)
  takeNoteOff(context, note, fendle)
  const inboxId = fendlesOfNote(context, note).length === 0 && inboxIdOf(context.rows)
  if (inboxId) fileNote(context, { noteId: note, fendleId: inboxId, by: 'user' })
  const revision = countMove(settling, context, note)
  prepared(
    settling.db,
    Sql`INSERT OR REPLACE INTO taken_off_notes VALUES (?, ?, ?, ?, ?, ?, ?)`,
  ).run(...[account, note, fendle, Date.now(), revision, Number(Boolean(inboxId)), Number(byOwner)])
}

/** Says whether the note went back. */
export function putBack(
  settling: Settling,
  { account, note, fendle, ...taken }: TakenOff,
): boolean {
  const forget = Sql`DELETE FROM taken_off_notes WHERE account = ? AND note = ? AND fendle = ?`
  prepared(settling.db, forget).run(account, note, fendle)
  const context = writerContext(settling, account)
  const { rows } = context
  const stored = rows.find(notes, note)
  if (!stored || stored.deleted_at !== null) return false
  if (stored.membership_revision !== taken.membership_revision) return false
  fileNote(context, { noteId: note, fendleId: fendle, by: 'user' })
  const inboxId = taken.went_to_inbox && inboxIdOf(rows)
  if (inboxId) takeNoteOff(context, note, inboxId)
  countMove(settling, context, note)
  return true
}

/** A note that came off several fendles was moved by us, not by its writer. */
function countMove({ db }: Settling, context: ChangeContext, note: NoteId): number {
  const before = context.rows.find(notes, note)?.membership_revision ?? 0
  const revision = raiseMembershipRevision(context, note)
  const sql = Sql`UPDATE taken_off_notes SET membership_revision = ?
    WHERE account = ? AND note = ? AND membership_revision = ?`
  prepared(db, sql).run(revision, context.rows.account, note, before)
  return revision
}

function writerContext({ db, now, touched }: Settling, account: AccountId): ChangeContext {
  touched.add(account)
  return { rows: accountRows(db, account), now, madeAt: now }
}
