import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { inboxIdOf } from '../operations/fendleDeletion'
import {
  fileNotes,
  notesOnFendles,
  raiseMembershipRevisions,
  takeNotesOff,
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

const REMEMBER_SQL = Sql`INSERT OR REPLACE INTO taken_off_notes
  SELECT ?1, value ->> 0, value ->> 1, ?2, i.membership_revision, value ->> 2, ?3
  FROM json_each(?4) CROSS JOIN items i ON i.account = ?1 AND i.id = value ->> 0`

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
  takeOff(
    settling,
    lying.filter((one) => !allowedSince(one)),
  )
  const wanted = takenOff(db, owner).filter((one) => {
    const allowed = allowedSince(one)
    // Somebody who is asked anew, after they left, brings nothing back unasked.
    return allowed && Date.parse(allowed) <= one.taken_at
  })
  return [...lying.filter(allowedSince), ...putBack(settling, wanted)]
}

/** What came off an owner's fendles so lately that it can go back. */
export function takenOff(db: Database, owner: AccountId): TakenOff[] {
  return prepared(db, TAKEN_OFF_SQL).all(owner, Date.now() - UNDO_MS) as TakenOff[]
}

/** What the owner of fendles took off them by hand, one note that they can still put back. */
export function takenOffByOwner(db: Database, owner: AccountId, note: NoteId): TakenOff[] {
  return prepared(db, TAKEN_OFF_BY_OWNER_SQL).all(owner, note, Date.now() - UNDO_MS) as TakenOff[]
}

/** All at once: a member may have put thousands there, and one by one they take ten times longer. */
export function takeOff(
  settling: Settling,
  lying: readonly MemberNote[],
  { byOwner } = { byOwner: false },
): void {
  for (const [account, ofWriter] of groupBy(lying, (one) => one.account)) {
    const context = writerContext(settling, account)
    takeNotesOff(context, ofWriter)
    const moved = [...new Set(ofWriter.map(({ note }) => note))]
    const onOthers = notesOnFendles(context, moved)
    const homeless = new Set(moved.filter((note) => !onOthers.has(note)))
    const inboxId = inboxIdOf(context.rows)
    if (inboxId) fileNotes(context, [...homeless], { fendleId: inboxId, by: 'user' })
    countMoves(settling, context, moved)
    const taken = ofWriter.map(({ note, fendle }) => [
      ...[note, fendle],
      Number(Boolean(inboxId) && homeless.has(note)),
    ])
    prepared(settling.db, REMEMBER_SQL).run(
      ...[account, Date.now(), Number(byOwner), JSON.stringify(taken)],
    )
  }
}

/** Gives those that went back: the others were deleted or moved since. */
export function putBack(settling: Settling, taken: readonly TakenOff[]): TakenOff[] {
  return [...groupBy(taken, (one) => one.account)].flatMap(([account, ofWriter]) => {
    const context = writerContext(settling, account)
    const ids = JSON.stringify(ofWriter.map(({ note }) => note))
    const unmoved = prepared(settling.db, REVISIONS_SQL).all(account, ids) as Revision[]
    const revisions = new Map(unmoved.map((one) => [one.id, one.membership_revision]))
    const pairs = ofWriter.map(({ note, fendle }) => [note, fendle])
    prepared(settling.db, FORGET_SQL).run(account, JSON.stringify(pairs))
    const back = ofWriter.filter((one) => revisions.get(one.note) === one.membership_revision)
    for (const [fendleId, onFendle] of groupBy(back, (one) => one.fendle)) {
      const noteIds = onFendle.map(({ note }) => note)
      fileNotes(context, noteIds, { fendleId, by: 'user' })
    }
    const inboxId = inboxIdOf(context.rows)
    const fromInbox = inboxId ? back.filter((one) => one.went_to_inbox) : []
    takeNotesOff(
      context,
      fromInbox.map(({ note }) => ({ note, fendle: inboxId as FendleId })),
    )
    countMoves(settling, context, [...new Set(back.map(({ note }) => note))])
    return back
  })
}

type Revision = { id: NoteId; membership_revision: number }

const REVISIONS_SQL = Sql`SELECT id, membership_revision FROM items
  WHERE account = ? AND id IN (SELECT value FROM json_each(?)) AND deleted_at IS NULL`

const FORGET_SQL = Sql`DELETE FROM taken_off_notes
  WHERE account = ? AND (note, fendle) IN (SELECT value ->> 0, value ->> 1 FROM json_each(?))`

/** A note that came off several fendles was moved by us, not by its writer. */
function countMoves({ db }: Settling, context: ChangeContext, moved: readonly NoteId[]): void {
  prepared(db, FOLLOW_MOVE_SQL).run(context.rows.account, JSON.stringify(moved))
  raiseMembershipRevisions(context, moved)
}

const FOLLOW_MOVE_SQL = Sql`UPDATE taken_off_notes AS t SET membership_revision = membership_revision + 1
  WHERE account = ? AND note IN (SELECT value FROM json_each(?)) AND membership_revision =
    (SELECT coalesce(i.membership_revision, 0) FROM items i WHERE i.account = t.account AND i.id = t.note)`

function writerContext({ db, now, touched }: Settling, account: AccountId): ChangeContext {
  touched.add(account)
  return { rows: accountRows(db, account), now, madeAt: now }
}
