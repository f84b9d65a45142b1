import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { inboxIdOf } from '../operations/fendleDeletion'
import {
  filedNotesAmong,
  fileNotes,
  raiseMembershipRevisions,
  removeNotesFromFendle,
} from '../operations/noteFilings'
import type { ChangeContext } from '../operations/outcome'
import { accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { UNDO_MS } from './shares'
import type { SharingUpdate } from './sharingUpdate'

/** A member's note that is on somebody else's fendle, or was until it was removed. */
type MemberNote = { account: AccountId; note: NoteId; fendle: FendleId }

export type TakenOff = MemberNote & {
  /** When many notes are moved, they are first marked as "leaving" or "returning", and moved a moment later. */
  step: 'leaving' | 'off' | 'returning'
  went_to_inbox: 0 | 1
  /** 0 if the note has been deleted or moved since. */
  is_unmoved: 0 | 1
}

/**
 * Creates the table of notes that were removed from other people's fendles and can be put back. `membership_revision`
 * shows whether somebody has moved the note since. Notes that the fendle's owner removed by hand (`by_owner`) don't
 * return automatically.
 */
export function createTakenOffNotes(db: Database): void {
  db.exec(Sql`CREATE TABLE IF NOT EXISTS taken_off_notes (
    account TEXT NOT NULL, note TEXT NOT NULL, fendle TEXT NOT NULL, taken_at INTEGER NOT NULL,
    membership_revision INTEGER NOT NULL, went_to_inbox INTEGER NOT NULL,
    by_owner INTEGER NOT NULL, PRIMARY KEY (account, note, fendle)) STRICT`)
  const step = Sql`SELECT 1 FROM pragma_table_info('taken_off_notes') WHERE name = 'step'`
  if (!db.prepare(step).get()) {
    db.exec(Sql`ALTER TABLE taken_off_notes ADD COLUMN step TEXT NOT NULL DEFAULT 'off'`)
  }
}

/** A condition for a row `t` of `taken_off_notes`. */
export const IS_UNMOVED_SQL = Sql`iif(t.step = 'leaving',
  EXISTS (SELECT 1 FROM item_categories AS f WHERE f.account = t.account AND f.item_id = t.note
    AND f.category_id = t.fendle AND f.deleted_at IS NULL),
  EXISTS (SELECT 1 FROM items AS i WHERE i.account = t.account AND i.id = t.note
    AND i.deleted_at IS NULL AND i.membership_revision = t.membership_revision))`

export const TAKEN_OFF_SQL = Sql`SELECT account, note, fendle, step, went_to_inbox,
  ${IS_UNMOVED_SQL} AS is_unmoved FROM taken_off_notes AS t`

const BY_OWNER_SQL = Sql`${TAKEN_OFF_SQL} WHERE note = ? AND taken_at > ? AND by_owner
  AND fendle IN (SELECT id FROM categories WHERE account = ? AND deleted_at IS NULL)`

const UNDER_WAY_SQL = Sql`${TAKEN_OFF_SQL}
  WHERE account = ? AND note ${IS_ONE_OF_SQL} AND step <> 'off'`

// If a note was marked as leaving, `taken_at` stays the time when it was marked.
const REMEMBER_SQL = Sql`INSERT INTO taken_off_notes
    (account, note, fendle, taken_at, membership_revision, went_to_inbox, by_owner)
  SELECT ?1, value ->> 0, value ->> 1, ?2, i.membership_revision, value ->> 2, ?3
  FROM json_each(?4) CROSS JOIN items i ON i.account = ?1 AND i.id = value ->> 0
  ON CONFLICT DO UPDATE SET taken_at = iif(step = 'leaving', taken_at, excluded.taken_at),
    membership_revision = excluded.membership_revision, went_to_inbox = excluded.went_to_inbox,
    by_owner = excluded.by_owner, step = 'off'`

const FORGET_SQL = Sql`DELETE FROM taken_off_notes WHERE (account, note, fendle) IN (
  SELECT value ->> 0, value ->> 1, value ->> 2 FROM json_each(?))`

const RECORD_SERVER_MOVE_SQL = Sql`UPDATE taken_off_notes AS t SET membership_revision = membership_revision + 1
  WHERE account = ? AND note IN (SELECT value FROM json_each(?)) AND membership_revision =
    (SELECT coalesce(i.membership_revision, 0) FROM items i WHERE i.account = t.account AND i.id = t.note)`

/** The fendles from which their owner has recently removed this note by hand. */
export function takenOffByOwner(db: Database, owner: AccountId, note: NoteId): TakenOff[] {
  return prepared(db, BY_OWNER_SQL).all(note, Date.now() - UNDO_MS, owner) as TakenOff[]
}

export function notesToMove(
  db: Database,
  writer: AccountId,
  noteIds: readonly NoteId[],
): TakenOff[] {
  return prepared(db, UNDER_WAY_SQL).all(writer, JSON.stringify(noteIds)) as TakenOff[]
}

export function moveMarkedNotes(update: SharingUpdate, underWay: readonly TakenOff[]): void {
  const leaving = underWay.filter(({ step }) => step === 'leaving')
  const onFendles = leaving.filter((one) => one.is_unmoved)
  const gone = leaving.filter((one) => !one.is_unmoved)
  const returning = underWay.filter(({ step }) => step === 'returning')
  takeOff(update, onFendles)
  forget(update.db, gone)
  restoreTakenOff(update, returning)
}

/** Removes many notes in one go, because doing it one by one would take ten times as long. */
export function takeOff(
  update: SharingUpdate,
  onFendles: readonly MemberNote[],
  { byOwner } = { byOwner: false },
): void {
  for (const [account, ofWriter] of groupBy(onFendles, (one) => one.account)) {
    const context = writerContext(update, account)
    removeNotesFromFendle(context, ofWriter)
    const moved = [...new Set(ofWriter.map(({ note }) => note))]
    const onOthers = filedNotesAmong(context, moved)
    const withoutFendle = new Set(moved.filter((note) => !onOthers.has(note)))
    const inboxId = inboxIdOf(context.rows)
    if (inboxId) fileNotes(context, [...withoutFendle], { fendleId: inboxId, by: 'user' })
    recordServerMoves(update, context, moved)
    const taken = ofWriter.map(({ note, fendle }) => [
      note,
      fendle,
      Number(Boolean(inboxId) && withoutFendle.has(note)),
    ])
    prepared(update.db, REMEMBER_SQL).run(
      account,
      Date.now(),
      Number(byOwner),
      JSON.stringify(taken),
    )
  }
}

/** Skips notes that have been deleted or moved since. Returns the notes that are back. */
export function restoreTakenOff(update: SharingUpdate, taken: readonly TakenOff[]): TakenOff[] {
  forget(update.db, taken)
  const unmoved = taken.filter((one) => one.is_unmoved)
  for (const [account, back] of groupBy(unmoved, (one) => one.account)) {
    const context = writerContext(update, account)
    for (const [fendleId, onFendle] of groupBy(back, (one) => one.fendle)) {
      const noteIds = onFendle.map(({ note }) => note)
      fileNotes(context, noteIds, { fendleId, by: 'user' })
    }
    const inboxId = inboxIdOf(context.rows)
    const fromInbox = inboxId ? back.filter((one) => one.went_to_inbox) : []
    removeNotesFromFendle(
      context,
      fromInbox.map(({ note }) => ({ note, fendle: inboxId as FendleId })),
    )
    recordServerMoves(update, context, [...new Set(back.map(({ note }) => note))])
  }
  return unmoved
}

function forget(db: Database, taken: readonly TakenOff[]): void {
  const list = taken.map(({ account, note, fendle }) => [account, note, fendle])
  prepared(db, FORGET_SQL).run(JSON.stringify(list))
}

/** Records that the server moved the notes, so that this isn't mistaken for a move by their writer. */
function recordServerMoves(
  { db }: SharingUpdate,
  context: ChangeContext,
  moved: readonly NoteId[],
): void {
  prepared(db, RECORD_SERVER_MOVE_SQL).run(context.rows.account, JSON.stringify(moved))
  raiseMembershipRevisions(context, moved)
}

function writerContext({ db, now, touched }: SharingUpdate, account: AccountId): ChangeContext {
  touched.add(account)
  return { rows: accountRows(db, account), now, madeAt: now }
}
