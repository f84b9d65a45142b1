import { type FendleMove, readFendleMove } from '../../reads/fendleMoves'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { withdrawOps } from '../../upload/withdrawOp'
import { liveInboxId } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { keptFendles } from './keptFendles'
import { fendlesOfNote } from './noteFilings'
import { type FendleChange, isSameSet, setNoteFendles } from './setNoteFendles'

export type FendleMoveUndo =
  /** The server never hears of the move. */
  | { outcome: 'cancelled' }
  /** Another move takes it back there too. */
  | { outcome: 'compensating'; undoOpId: string }
  | { outcome: 'nothing-to-undo'; reason: 'no-record' | 'already-settled' | 'changed-since' }

export async function undoFendleMove(ctx: WriteContext, opId: string): Promise<FendleMoveUndo> {
  const undo = await moveBack(ctx, opId)
  if (undo.outcome === 'cancelled') await withdrawOps(ctx.tx, [opId])
  return undo
}

/** The operation of a move that is cancelled has yet to be withdrawn. */
async function moveBack(ctx: WriteContext, opId: string): Promise<FendleMoveUndo> {
  const move = await readFendleMove(ctx.tx, opId)
  if (!move) return { outcome: 'nothing-to-undo', reason: 'no-record' }
  const { noteId, state } = move
  if (state !== 'pending' && state !== 'sent' && state !== 'acknowledged') {
    return { outcome: 'nothing-to-undo', reason: 'already-settled' }
  }
  // A later move builds on this one, so it stays with it.
  if (!(await isAsMoved(ctx, move)) || (state === 'pending' && (await hasLaterMove(ctx, move)))) {
    return { outcome: 'nothing-to-undo', reason: 'changed-since' }
  }
  const gone = await goneFendles(ctx, move.before)
  if (state === 'pending' && gone.length === 0) {
    await cancelMove(ctx, move)
    return { outcome: 'cancelled' }
  }

  const left = await keptFendles(
    ctx.tx,
    move.before.filter((id) => !gone.includes(id)),
  )
  // Where its deletion would have put the note.
  const inboxId = gone.length > 0 && left.length === 0 ? await liveInboxId(ctx.tx) : null
  const back = await setNoteFendles(ctx, { noteId, fendles: inboxId ? [inboxId] : left })
  if (!back) return { outcome: 'nothing-to-undo', reason: 'already-settled' }
  await changeState(ctx, opId, 'undone')
  return { outcome: 'compensating', undoOpId: back.opId }
}

/** Undoes each change whose note is still where it put it. */
export async function undoFendleChanges(ctx: WriteContext, changes: readonly FendleChange[]) {
  const undone: FendleChange[] = []
  const changedSince: FendleChange[] = []
  const cancelled: string[] = []
  for (const change of changes) {
    const { outcome } = await moveBack(ctx, change.opId)
    if (outcome === 'nothing-to-undo') changedSince.push(change)
    else undone.push(change)
    if (outcome === 'cancelled') cancelled.push(change.opId)
  }
  await withdrawOps(ctx.tx, cancelled)
  return { undone, changedSince }
}

/** The person knows that the move failed, so its note needn't say so any longer. */
export async function markFendleMoveSeen(ctx: WriteContext, opId: string): Promise<void> {
  await ctx.tx.execute('UPDATE note_fendle_moves SET seen_at = ? WHERE op_id = ?', [ctx.now, opId])
}

async function isAsMoved({ tx }: WriteContext, { noteId, after }: FendleMove): Promise<boolean> {
  const note = await tx.get('SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL', [noteId])
  if (note === null) return false
  const current = await keptFendles(tx, await fendlesOfNote(tx, noteId))
  return isSameSet(current, await keptFendles(tx, after))
}

/** The note may be back where this move put it, while the moves in between still wait to be sent. */
async function hasLaterMove({ tx }: WriteContext, { opId, noteId }: FendleMove): Promise<boolean> {
  const later = await tx.get(
    "SELECT 1 FROM note_fendle_moves WHERE item_id = ? AND op_id > ? AND state = 'pending'",
    [noteId, opId],
  )
  return later !== null
}

/** Those deleted since. A shared fendle has no row of its own and counts as there. */
async function goneFendles({ tx }: WriteContext, ids: string[]): Promise<string[]> {
  const rows = await tx.getAll<{ id: string }>(
    `SELECT id FROM categories WHERE deleted_at IS NOT NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify(ids)],
  )
  return rows.map(({ id }) => id)
}

async function cancelMove(ctx: WriteContext, { opId, noteId, before }: FendleMove) {
  // In bulk, because the server has nothing to hear of it.
  await ctx.bulk(async () => {
    const wasOn = 'category_id IN (SELECT value FROM json_each(?1))'
    await ctx.tx.execute(
      `UPDATE item_categories SET deleted_at = iif(${wasOn}, NULL, ?2), updated_at = ?2
      WHERE item_id = ?3 AND (deleted_at IS NULL) != (${wasOn})`,
      [JSON.stringify(before), ctx.now, noteId],
    )
    await ctx.tx.execute(
      `UPDATE items SET (classification_status, classification_is_guess) =
        (SELECT status_before, was_guess FROM note_fendle_moves WHERE op_id = ?1)
      WHERE id = ?2`,
      [opId, noteId],
    )
  })
  await changeState(ctx, opId, 'cancelled')
}

async function changeState({ tx }: WriteContext, opId: string, state: FendleMove['state']) {
  await tx.execute('UPDATE note_fendle_moves SET state = ? WHERE op_id = ?', [state, opId])
}
