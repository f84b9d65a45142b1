import {
  FENDLE_ACCESS_ENDED_CODE,
  FENDLE_READ_ONLY_CODE,
  FENDLE_TAKE_OFF_REFUSED_CODE,
  fendleAddRefusalSentence,
} from '@fendles/core/fendles/fendleAddRefusal'
import type { AccountId, FendleId, NoteId } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { pairId } from '@fendles/core/schema/pairId'
import {
  ended_shares,
  shared_fendle_copies,
  shared_fendle_links,
} from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { isSameSet } from '@fendles/core/values/isSameSet'
import { FENDLES_CHANGED_CODE, NOT_ALLOWED_CODE, NOT_FOUND_CODE } from '@fendles/core/wire/refusals'
import { hasNewcomers } from '../sharing/inView'
import { wasChangedSince } from '../sharing/noteChangeTimes'
import { replaceRows } from '../sharing/replaceRows'
import { fendleRights, fendlesOfSharedNote, noteRights, type Rights } from '../sharing/rights'
import { UNDO_MS } from '../sharing/shares'
import { moveReturns, restoreTakenOff, takenOffByOwner, takeOff } from '../sharing/takenOffNotes'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { fendleToFileOn, liveFendle } from './fendleTwins'
import { fileNote, raiseMembershipRevision, removeNoteFromFendle } from './noteFilings'
import { APPLIED, type OperationContext, type Outcome, Refusal } from './outcome'

/**
 * Checks that one of the person's own notes can be filed on a fendle, otherwise throws. Returns
 * `id`, or the id of the fendle that the server kept if the same one was created twice.
 */
export function fendleForNote(rows: AccountRows, id: FendleId): FendleId {
  const ownFendle = liveFendle(rows, id)
  if (!ownFendle) refuseUnlessEditor(rows, id)
  return ownFendle?.id ?? id
}

function refuseUnlessEditor(
  rows: AccountRows,
  id: FendleId,
  { noteIsInLibrary } = { noteIsInLibrary: true },
): void {
  const rights = fendleRights(rows.db, rows.account, id)
  if (rights?.role === 'editor') return
  const isReader = rights?.role === 'reader'
  // Always throws, because the person has no such fendle.
  if (!isReader && !rows.isTaken(fendles, id)) fendleToFileOn(rows, id)
  const code = isReader ? FENDLE_READ_ONLY_CODE : FENDLE_ACCESS_ENDED_CODE
  // Strangers have neither of these rows, so they don't learn the name.
  const [copy] = rows.where(shared_fendle_copies, Sql`"fendle_id" = ?`, id)
  const ended = rows.find(ended_shares, id)
  const message = fendleAddRefusalSentence({
    code,
    fendleName: copy?.name ?? ended?.fendle_name ?? 'that fendle',
    ownerName: ended?.owner_name ?? null,
    how: ended?.reason,
    noteIsInLibrary,
  })
  throw new Refusal(code, message)
}

type OthersNote = {
  id: NoteId
  writer: AccountId
  /** The note's fendles that the person can see. */
  fendles: FendleId[]
}

export function othersNote({ rows }: OperationContext, id: NoteId): OthersNote {
  const { db, account } = rows
  const writer =
    noteRights(db, account, id)?.ownerId ?? takenOffByOwner(db, account, id)[0]?.account
  if (!writer) throw new Refusal(NOT_FOUND_CODE, 'This note is not in your library.')
  return { id, writer, fendles: fendlesOfSharedNote(db, account, id) }
}

type Move = { wanted: FendleId[]; expected?: FendleId[] }

/**
 * Moves another person's note between the fendles that this person can see. The note stays on all other fendles. If two
 * people move the note, the first move wins and the second is refused.
 *
 * The note may only be shown to people whom its writer chose. A fendle's owner can take the note off, and can put it
 * back for as long as devices offer an undo. Somebody who may edit two fendles of the same share can move it from one
 * to the other, unless more people can see the second.
 */
export function moveOthersNote(
  context: OperationContext,
  note: OthersNote,
  { wanted, expected = note.fendles }: Move,
): Outcome {
  const { rows, now, touched } = context
  const update = { db: rows.db, now, touched }
  const removed = note.fendles.filter((id) => !wanted.includes(id))
  const added = wanted.filter((id) => !note.fendles.includes(id))
  if (removed.length + added.length === 0) return APPLIED
  if (!isSameSet(note.fendles, expected)) {
    const message = 'This note’s fendles were changed on another device.'
    throw new Refusal(FENDLES_CHANGED_CODE, message, { currentCategoryIds: note.fendles })
  }

  const takenOff = takenOffByOwner(rows.db, rows.account, note.id)
  const toRestore = takenOff.filter(({ fendle }) => added.includes(fendle))
  const newFendles = added.filter((id) => !toRestore.some(({ fendle }) => fendle === id))
  for (const { fendle } of toRestore) {
    refuseUnlessWriterMayEdit(fendleRights(rows.db, note.writer, fendle))
  }
  // Restores before removing. A note that is on no fendle in between would go to its writer's Inbox.
  if (restoreTakenOff(update, toRestore).length < toRestore.length) {
    const message = 'The person who wrote that note has changed or moved it since.'
    throw new Refusal(NOT_ALLOWED_CODE, message)
  }
  if (newFendles.length > 0) moveWithinShare(context, note, { from: removed, to: newFendles })
  else {
    for (const fendle of removed) {
      if (!liveFendle(rows, fendle)) refuseTakingOff()
      takeOff(update, [{ account: note.writer, note: note.id, fendle }], { byOwner: true })
    }
  }
  updateFendleLinks(rows, note)
  return APPLIED
}

/** Moves the note from one fendle to another. Refuses anything else. */
function moveWithinShare(
  { rows, now, touched }: OperationContext,
  note: OthersNote,
  move: Record<'from' | 'to', FendleId[]>,
): void {
  const [from, ...others] = move.from
  const [to, ...more] = move.to
  if (!from || !to || others.length + more.length > 0 || !isOneShare(rows, note, [from, to])) {
    const message = 'A note can only be moved to another fendle of the same share.'
    throw new Refusal(NOT_ALLOWED_CODE, message)
  }
  if (!liveFendle(rows, to)) refuseUnlessEditor(rows, to, { noteIsInLibrary: false })
  if (!liveFendle(rows, from) && fendleRights(rows.db, rows.account, from)?.role !== 'editor') {
    refuseTakingOff()
  }
  const ofWriter = { rows: accountRows(rows.db, note.writer), now, madeAt: now }
  const isUndo = wasThereJustNow(rows, note, to)
  if (hasNewcomers(ofWriter.rows, { noteId: note.id, to, isUndo })) {
    const message = 'People whom the note’s writer didn’t choose would see it there.'
    throw new Refusal(NOT_ALLOWED_CODE, message)
  }
  removeNoteFromFendle(ofWriter, note.id, from)
  fileNote(ofWriter, { noteId: note.id, fendleId: to, by: 'user' })
  raiseMembershipRevision(ofWriter, note.id)
  // Lets `keepPrivate` find the note on its new fendle.
  moveReturns(rows.db, { account: note.writer, note: note.id, fendle: from }, to)
  touched.add(note.writer)
}

function refuseTakingOff(): never {
  const message = 'Only the owner of a fendle, or the person who saved a note, can take it off.'
  throw new Refusal(FENDLE_TAKE_OFF_REFUSED_CODE, message)
}

/**
 * Whether the note was on this fendle until just now, as it is. Moving it back counts as an undo, which is
 * allowed even if more people can see the fendle, unless they have joined since or the writer moved the note.
 */
function wasThereJustNow({ db }: AccountRows, { id, writer }: OthersNote, on: FendleId): boolean {
  const leftAt = accountRows(db, writer).find(noteFilings, pairId(id, on))?.deleted_at
  if (leftAt == null || Date.parse(leftAt) < Date.now() - UNDO_MS) return false
  return !wasChangedSince(db, { account: writer, note: id, since: Date.parse(leftAt) })
}

/**
 * Updates this person's copy of the note's fendles immediately, so that the device that moved the note doesn't briefly
 * show its old fendle again. Other people's copies follow shortly after.
 */
function updateFendleLinks(rows: AccountRows, { id, writer }: OthersNote): void {
  const ofWriter = accountRows(rows.db, writer)
  const links = fendlesOfSharedNote(rows.db, rows.account, id).map((fendle_id) => ({
    id: pairId(id, fendle_id),
    item_id: id,
    fendle_id,
    owner_id: writer,
    updated_at: ofWriter.find(noteFilings, pairId(id, fendle_id))?.updated_at,
  }))
  replaceRows(rows, shared_fendle_links, { column: 'item_id', values: [id] }, links)
}

/** Whether both fendles belong to the same share. */
function isOneShare(
  { db, account }: AccountRows,
  { writer }: OthersNote,
  fendleIds: readonly FendleId[],
): boolean {
  const ofWriter = fendleIds.map((id) => fendleRights(db, writer, id))
  const areOwn = ofWriter.every((rights) => rights?.role === 'owner')
  // If the writer owns both fendles, use the share that gives this person access.
  const rights = areOwn ? fendleIds.map((id) => fendleRights(db, account, id)) : ofWriter
  const [from, to] = rights.map((one) => one?.grantIds ?? [])
  return from?.some((id) => to?.includes(id)) ?? false
}

function refuseUnlessWriterMayEdit(rights: Rights | null): void {
  if (rights?.role === 'editor') return
  throw new Refusal(
    NOT_ALLOWED_CODE,
    rights
      ? 'The person who wrote that note can only read this fendle now.'
      : 'The person who wrote that note is no longer on this fendle.',
  )
}
