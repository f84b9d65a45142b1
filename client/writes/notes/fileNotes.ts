import { fendleFilingProblem } from '@fendles/core/fendles/fendleRules'
import { FendleRuleError, refuseIf } from '../fendles/fendleRuleError'
import { fendlesInside, fileableFendle, liveInboxId } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { fendlesOfNote } from './noteFilings'
import { type FendleChange, isSameSet, setNoteFendles } from './setNoteFendles'
import { type StatusChange, setNotesArchived } from './setNotesStatus'

// `undoFendleChanges` takes back the changes that these give.

const NO_PLACE = 'That fendle is not on this computer, so nothing can be filed on it.'

/** Puts notes on a fendle, and off another one with all that lies in it. */
export async function fileNotes(
  ctx: WriteContext,
  { noteIds, to, from }: { noteIds: readonly string[]; to: string; from?: string },
): Promise<FendleChange[]> {
  await refuseWrongPlace(ctx, to, NO_PLACE)
  const leaving = from === undefined ? [] : await fendlesInside(ctx.tx, from)
  return moveEach(ctx, noteIds, (current) => [...without(current, leaving), to])
}

/** Takes notes off a fendle and all that lies in it. */
export async function takeNotesOffFendle(
  ctx: WriteContext,
  { noteIds, fendleId }: { noteIds: readonly string[]; fendleId: string },
): Promise<FendleChange[]> {
  const leaving = await fendlesInside(ctx.tx, fendleId)
  return moveEach(ctx, noteIds, (current) => without(current, leaving))
}

/** Adds and takes away fendles. The note stays on its others, which a screen may not know yet. */
export async function changeNoteFendles(
  ctx: WriteContext,
  { noteId, added, removed }: { noteId: string; added: string[]; removed: string[] },
): Promise<FendleChange | null> {
  for (const id of added) {
    await refuseWrongPlace(ctx, id, 'That fendle is no longer available.')
  }
  // Only what fits no other fendle is in the Inbox.
  const inboxId = added.length > 0 ? await liveInboxId(ctx.tx) : null
  const leaving = inboxId === null ? removed : [...removed, inboxId]
  const staying = without(await fendlesOfNote(ctx.tx, noteId), leaving)
  return setNoteFendles(ctx, { noteId, fendles: [...staying, ...added] })
}

export type FendleChoice = {
  noteId: string
  fendles: readonly string[]
  /** Those that the person saw while choosing. */
  expected?: readonly string[]
}

/** Puts a note on exactly the fendles that the person chose. Null when it is on them already. */
export async function chooseNoteFendles(
  ctx: WriteContext,
  { noteId, fendles, expected }: FendleChoice,
): Promise<FendleChange | null> {
  const isLive = 'SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL'
  refuseIf((await ctx.tx.get(isLive, [noteId])) ? null : 'This note is no longer available.')
  if (expected && !isSameSet(await fendlesOfNote(ctx.tx, noteId), expected)) {
    throw new FendleRuleError('This note’s fendles changed. Check them before choosing again.')
  }
  for (const id of fendles) {
    await refuseWrongPlace(ctx, id, 'That fendle is no longer available.')
  }
  return setNoteFendles(ctx, { noteId, fendles })
}

/** Takes notes out of the archive, onto one fendle. */
export async function unarchiveNotesTo(
  ctx: WriteContext,
  { noteIds, to }: { noteIds: readonly string[]; to: string },
): Promise<{ statuses: StatusChange[]; fendles: FendleChange[] }> {
  await refuseWrongPlace(ctx, to, NO_PLACE)
  const statuses = await setNotesArchived(ctx, noteIds, false)
  return { statuses, fendles: await moveEach(ctx, noteIds, () => [to]) }
}

async function moveEach(
  ctx: WriteContext,
  noteIds: readonly string[],
  fendlesFrom: (current: string[]) => string[],
): Promise<FendleChange[]> {
  const changes: FendleChange[] = []
  for (const noteId of noteIds) {
    const fendles = fendlesFrom(await fendlesOfNote(ctx.tx, noteId))
    const change = await setNoteFendles(ctx, { noteId, fendles })
    if (change) changes.push(change)
  }
  return changes
}

async function refuseWrongPlace(ctx: WriteContext, fendleId: string, ifGone: string) {
  const fendle = await fileableFendle(ctx.tx, fendleId)
  refuseIf(fendle ? fendleFilingProblem(fendle) : ifGone)
}

function without(ids: readonly string[], leaving: readonly string[]): string[] {
  return ids.filter((id) => !leaving.includes(id))
}
