import { fendleFilingProblem } from '@fendles/core/fendles/fendleRules'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { LibraryReader } from '../../database/port'
import type { FendleScope } from '../../reads/fendles/fendlePage'
import { refuseIf } from '../fendles/fendleRuleError'
import { fendleIdsInside, fileableFendle, liveInboxId } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { type FendleChange, moveNotes, readFiledNotes, setNoteFendles } from './setNoteFendles'
import { type StatusChange, setNotesArchived } from './setNotesStatus'

// `undoFendleChanges` undoes each `FendleChange` that these functions return.

const NO_FENDLE = 'That fendle is not on this computer, so nothing can be filed on it.'

export async function fileNotes(
  ctx: WriteContext,
  { noteIds, to, from }: { noteIds: readonly NoteId[]; to: FendleId; from?: FendleScope },
): Promise<FendleChange[]> {
  await refuseWrongFendle(ctx, to, NO_FENDLE)
  const leaving = from === undefined ? [] : await fendlesOfScope(ctx.tx, from)
  return moveEach(ctx, noteIds, (current) => [...without(current, leaving), to])
}

export async function removeNotesFromFendle(
  ctx: WriteContext,
  { noteIds, from }: { noteIds: readonly NoteId[]; from: FendleScope },
): Promise<FendleChange[]> {
  const leaving = await fendlesOfScope(ctx.tx, from)
  return moveEach(ctx, noteIds, (current) => without(current, leaving))
}

type FendleChoices = { added: readonly FendleId[]; removed: readonly FendleId[] }

/**
 * Takes the added and removed fendles instead of a full list, because the screen may not know all the note's fendles
 * yet. Null if nothing changes.
 */
export async function changeNoteFendles(
  ctx: WriteContext,
  { noteId, ...choices }: FendleChoices & { noteId: NoteId },
): Promise<FendleChange | null> {
  await refuseGoneNote(ctx, noteId)
  const [change] = await changeFendlesOfNotes(ctx, { noteIds: [noteId], ...choices })
  return change ?? null
}

/** Skips deleted notes. */
export async function changeFendlesOfNotes(
  ctx: WriteContext,
  { noteIds, added, removed }: FendleChoices & { noteIds: readonly NoteId[] },
): Promise<FendleChange[]> {
  for (const id of added) {
    await refuseWrongFendle(ctx, id, 'That fendle is no longer available.')
  }
  // The Inbox is only for notes that aren't on any other fendle.
  const inboxId = added.length > 0 ? await liveInboxId(ctx.tx) : null
  const leaving = inboxId === null ? removed : [...removed, inboxId]
  return moveEach(ctx, noteIds, (current) => [...without(current, leaving), ...added])
}

/** Puts the note on exactly these fendles. Null if nothing changes. */
export async function chooseNoteFendles(
  ctx: WriteContext,
  { noteId, fendles }: { noteId: NoteId; fendles: readonly FendleId[] },
): Promise<FendleChange | null> {
  await refuseGoneNote(ctx, noteId)
  for (const id of fendles) {
    await refuseWrongFendle(ctx, id, 'That fendle is no longer available.')
  }
  return setNoteFendles(ctx, { noteId, fendles })
}

export async function unarchiveNotesTo(
  ctx: WriteContext,
  { noteIds, to }: { noteIds: readonly NoteId[]; to: FendleId },
): Promise<{ statuses: StatusChange[]; fendles: FendleChange[] }> {
  await refuseWrongFendle(ctx, to, NO_FENDLE)
  const statuses = await setNotesArchived(ctx, noteIds, false)
  return { statuses, fendles: await moveEach(ctx, noteIds, () => [to]) }
}

async function fendlesOfScope(tx: LibraryReader, { fendleId, onlyHere }: FendleScope) {
  return onlyHere ? [fendleId] : fendleIdsInside(tx, fendleId)
}

async function moveEach(
  ctx: WriteContext,
  noteIds: readonly NoteId[],
  fendlesAfter: (current: FendleId[]) => FendleId[],
): Promise<FendleChange[]> {
  const notes = await readFiledNotes(ctx.tx, noteIds)
  return moveNotes(
    ctx,
    notes.filter(({ isGone }) => !isGone),
    fendlesAfter,
  )
}

async function refuseGoneNote({ tx }: WriteContext, noteId: NoteId): Promise<void> {
  const note = await tx.get(Sql`SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL`, [noteId])
  refuseIf(note ? null : 'This note is no longer available.')
}

async function refuseWrongFendle(ctx: WriteContext, fendleId: FendleId, ifGone: string) {
  const fendle = await fileableFendle(ctx.tx, fendleId)
  refuseIf(fendle ? fendleFilingProblem(fendle) : ifGone)
}

function without(ids: readonly FendleId[], leaving: readonly string[]): FendleId[] {
  return ids.filter((id) => !leaving.includes(id))
}
