import { DAY_MS } from '@fendles/core/dates/zones'
import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import type { KnownMembership } from '@fendles/core/wire/knownMembership'
import { inboxIdOf } from '../operations/fendleDeletion'
import {
  filedNotesAmong,
  fileNotes,
  raiseMembershipRevisions,
  removeNotesFromFendle,
} from '../operations/noteFilings'
import type { ChangeContext } from '../operations/outcome'
import { type AccountRows, accountRows, IS_ONE_OF_SQL } from '../storage/accountRows'
import type { Database } from '../storage/database'
import { prepared } from '../storage/prepared'
import { forgetMoves } from './inView'
import { createNoteChangeTimes, wasChangedSinceSql } from './noteChangeTimes'
import { UNDO_MS } from './shares'
import type { SharingUpdate } from './sharingUpdate'

/** After this time, the server no longer checks whether a returned note was changed on a device that was offline. */
const MAX_OFFLINE_MS = 365 * DAY_MS

/** A member's note that is on somebody else's fendle, or was until it was removed. */
type MemberNote = { account: AccountId; note: NoteId; fendle: FendleId }

export type TakenOff = MemberNote & {
  /** When many notes are moved, they are first marked as "leaving" or "returning", and moved a moment later. */
  step: 'leaving' | 'off' | 'returning'
  membership_revision: number
  private_from: number
  went_to_inbox: 0 | 1
  /** 0 if the note has been deleted or moved since. */
  is_unmoved: 0 | 1
  /** 0 also if the note has been changed since: what was added to a private note stays private. */
  may_return: 0 | 1
}

/**
 * Creates the table of notes that were removed from other people's fendles and can be put back. `membership_revision`
 * shows whether somebody has moved the note since, and `private_from` is the revision at which it left the fendle. Notes
 * that the fendle's owner removed by hand (`by_owner`) don't return automatically.
 */
export function createTakenOffNotes(db: Database): void {
  createNoteChangeTimes(db)
  db.exec(Sql`CREATE TABLE IF NOT EXISTS taken_off_notes (
    account TEXT NOT NULL, note TEXT NOT NULL, fendle TEXT NOT NULL, taken_at INTEGER NOT NULL,
    membership_revision INTEGER NOT NULL, went_to_inbox INTEGER NOT NULL,
    by_owner INTEGER NOT NULL, step TEXT NOT NULL DEFAULT 'off',
    private_from INTEGER NOT NULL DEFAULT 0,
    PRIMARY KEY (account, note, fendle)) STRICT`)
  // Devices show the note as private if they know a `membership_revision` from `private_from` to below `shared_from`.
  // A note has a row for each return, because a device can be offline during several of them.
  db.exec(Sql`CREATE TABLE IF NOT EXISTS returned_notes (
    account TEXT NOT NULL, note TEXT NOT NULL, fendle TEXT NOT NULL,
    private_from INTEGER NOT NULL, shared_from INTEGER NOT NULL, returned_at INTEGER NOT NULL,
    PRIMARY KEY (account, note, fendle, shared_from)) STRICT, WITHOUT ROWID`)
}

/** A condition for a row `t` of `taken_off_notes`. */
const IS_UNMOVED_SQL = Sql`iif(t.step = 'leaving',
  EXISTS (SELECT 1 FROM item_categories AS f WHERE f.account = t.account AND f.item_id = t.note
    AND f.category_id = t.fendle AND f.deleted_at IS NULL),
  EXISTS (SELECT 1 FROM items AS i WHERE i.account = t.account AND i.id = t.note
    AND i.deleted_at IS NULL AND i.membership_revision = t.membership_revision))`

/** A condition for a row `t` of `taken_off_notes`. */
export const MAY_RETURN_SQL = Sql`(${IS_UNMOVED_SQL}
  AND NOT ${wasChangedSinceSql({ account: Sql`t.account`, note: Sql`t.note`, since: Sql`t.taken_at` })})`

export const TAKEN_OFF_SQL = Sql`SELECT account, note, fendle, step, membership_revision, private_from, went_to_inbox,
  ${IS_UNMOVED_SQL} AS is_unmoved, ${MAY_RETURN_SQL} AS may_return FROM taken_off_notes AS t`

const BY_OWNER_SQL = Sql`${TAKEN_OFF_SQL} WHERE note = ? AND taken_at > ? AND by_owner
  AND fendle IN (SELECT id FROM categories WHERE account = ? AND deleted_at IS NULL)`

const UNDER_WAY_SQL = Sql`${TAKEN_OFF_SQL}
  WHERE account = ? AND note ${IS_ONE_OF_SQL} AND step <> 'off'`

// If a note was marked as leaving, `taken_at` stays the time when it was marked.
const REMEMBER_SQL = Sql`INSERT INTO taken_off_notes
    (account, note, fendle, taken_at, membership_revision, private_from, went_to_inbox, by_owner)
  SELECT ?1, value ->> 0, value ->> 1, ?2, i.membership_revision, i.membership_revision, value ->> 2, ?3
  FROM json_each(?4) CROSS JOIN items i ON i.account = ?1 AND i.id = value ->> 0
  ON CONFLICT DO UPDATE SET taken_at = iif(step = 'leaving', taken_at, excluded.taken_at),
    membership_revision = excluded.membership_revision, private_from = excluded.private_from,
    went_to_inbox = excluded.went_to_inbox, by_owner = excluded.by_owner, step = 'off'`

const FORGET_SQL = Sql`DELETE FROM taken_off_notes WHERE (account, note, fendle) IN (
  SELECT value ->> 0, value ->> 1, value ->> 2 FROM json_each(?))`

const REMEMBER_RETURN_SQL = Sql`INSERT OR REPLACE INTO returned_notes
  SELECT ?1, value ->> 0, value ->> 1, value ->> 2, i.membership_revision, ?2
  FROM json_each(?3) CROSS JOIN items i ON i.account = ?1 AND i.id = value ->> 0`

const RETURNED_SQL = Sql`SELECT DISTINCT account, note, fendle FROM returned_notes AS r
  WHERE account = ? AND note = ?
    AND EXISTS (SELECT 1 FROM json_each(?) WHERE private_from <= value ->> 1 AND shared_from > value ->> 0)
    AND EXISTS (SELECT 1 FROM item_categories AS f WHERE f.account = r.account
      AND f.item_id = r.note AND f.category_id = r.fendle AND f.deleted_at IS NULL)`

const RECORD_SERVER_MOVE_SQL = Sql`UPDATE taken_off_notes AS t SET membership_revision = membership_revision + 1
  WHERE account = ? AND note IN (SELECT value FROM json_each(?)) AND membership_revision =
    (SELECT coalesce(i.membership_revision, 0) FROM items i WHERE i.account = t.account AND i.id = t.note)`

export function forgetOldMoves(db: Database): void {
  const before = Date.now() - UNDO_MS
  prepared(db, Sql`DELETE FROM taken_off_notes WHERE taken_at < ? AND step = 'off'`).run(before)
  prepared(db, Sql`DELETE FROM note_change_times WHERE changed_at < ?`).run(before)
  prepared(db, Sql`DELETE FROM returned_notes WHERE returned_at < ?`).run(
    Date.now() - MAX_OFFLINE_MS,
  )
}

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
  forgetMoves(update.db)
}

/** Skips notes that have been deleted, moved or changed since. Returns the notes that are back. */
export function restoreTakenOff(update: SharingUpdate, taken: readonly TakenOff[]): TakenOff[] {
  forget(update.db, taken)
  const returning = taken.filter((one) => one.may_return)
  for (const [account, back] of groupBy(returning, (one) => one.account)) {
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
    const returned = back
      // 0 if the note never left the fendle.
      .filter((one) => one.membership_revision > 0)
      .map((one) => [one.note, one.fendle, one.private_from])
    prepared(update.db, REMEMBER_RETURN_SQL).run(account, Date.now(), JSON.stringify(returned))
  }
  forgetMoves(update.db)
  return returning
}

/**
 * Takes a member's note off the fendles it has returned to, if one of the writer's devices still showed it as private
 * when they wrote in it. Must be called before the change is applied, in the same transaction.
 */
export function keepPrivate(
  { db, account }: AccountRows,
  {
    noteId,
    knownMembership: { first, last, all },
    now,
  }: { noteId: NoteId; knownMembership: KnownMembership; now: string },
): void {
  const known = all?.map((revision) => [revision, revision]) ?? [[first, last]]
  const returned = prepared(db, RETURNED_SQL).all(account, noteId, JSON.stringify(known))
  if (returned.length === 0) return
  takeOff({ db, now, touched: new Set() }, returned as MemberNote[])
}

/** Call this when somebody else moves a member's note, so that `keepPrivate` finds it on its new fendle. */
export function moveReturns(
  db: Database,
  { account, note, fendle }: MemberNote,
  to: FendleId,
): void {
  const sql = Sql`UPDATE OR REPLACE returned_notes SET fendle = ?
    WHERE account = ? AND note = ? AND fendle = ?`
  prepared(db, sql).run(to, account, note, fendle)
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
