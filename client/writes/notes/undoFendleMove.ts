import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isSameSet } from '@fendles/core/values/isSameSet'
import type { LibraryReader } from '../../database/port'
import { type FendleMove, readFendleMoves } from '../../reads/fendles/fendleMoves'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { liveInboxId } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { withdrawOps } from '../withdrawOps'
import { canonicalFendleIds } from './canonicalFendles'
import { type FendleChange, type FiledNote, moveNotes, readFiledNotes } from './setNoteFendles'

export type FendleMoveUndo =
  /** The move was removed from the queue, so the server never learns about it. */
  | { outcome: 'cancelled' }
  /** Another move was queued, which reverses this one on the server. */
  | { outcome: 'compensating'; undoOpId: string }
  /** "already-settled": the move was refused or undone before. "changed-since": the note was moved again or deleted. */
  | { outcome: 'nothing-to-undo'; reason: 'no-record' | 'already-settled' | 'changed-since' }

export async function undoFendleMove(ctx: WriteContext, opId: string): Promise<FendleMoveUndo> {
  const undos = await undoMoves(ctx, [opId])
  return undos.get(opId) ?? NO_RECORD
}

const NO_RECORD = { outcome: 'nothing-to-undo', reason: 'no-record' } as const

/** Returns the changes that could be undone. */
export async function undoFendleChanges(
  ctx: WriteContext,
  changes: readonly FendleChange[],
): Promise<FendleChange[]> {
  const undos = await undoMoves(
    ctx,
    changes.map(({ opId }) => opId),
  )
  const isUndone = ({ opId }: FendleChange) =>
    (undos.get(opId) ?? NO_RECORD).outcome !== 'nothing-to-undo'
  return changes.filter(isUndone)
}

/** Uses only a few queries, because thousands of notes may have been moved at once. */
async function undoMoves(
  ctx: WriteContext,
  opIds: readonly string[],
): Promise<Map<string, FendleMoveUndo>> {
  const moves = await readFendleMoves(ctx.tx, opIds)
  const situation = await readSituation(ctx.tx, moves)
  const undos = new Map<string, FendleMoveUndo>()
  const cancelled: string[] = []
  const goingBack: FendleMove[] = []
  for (const move of moves) {
    const reason = reasonNotToUndo(move, situation)
    if (reason) undos.set(move.opId, { outcome: 'nothing-to-undo', reason })
    else if (move.state === 'pending' && !move.before.some((id) => situation.gone.has(id))) {
      cancelled.push(move.opId)
      undos.set(move.opId, { outcome: 'cancelled' })
    } else goingBack.push(move)
  }
  await cancelMoves(ctx, cancelled)
  for (const [opId, undo] of await moveBack(ctx, goingBack, situation)) undos.set(opId, undo)
  return undos
}

type Situation = {
  /** Without deleted notes. */
  notes: ReadonlyMap<NoteId, FiledNote>
  /** Deleted fendles. Fendles shared by others have no row in `categories`, so they count as existing. */
  gone: ReadonlySet<FendleId>
  /** Replaces the ids of duplicate fendles with the ids that the server kept (`canonicalFendles.ts`). */
  toCanonical(ids: readonly FendleId[]): FendleId[]
  /** The latest unsent move of each note. */
  latestPending: ReadonlyMap<string, string>
}

async function readSituation(tx: LibraryReader, moves: readonly FendleMove[]): Promise<Situation> {
  const noteIds = JSON.stringify(moves.map(({ noteId }) => noteId))
  const notes = await readFiledNotes(
    tx,
    moves.map(({ noteId }) => noteId),
  )
  const fendleIds = new Set([
    ...notes.flatMap(({ fendles }) => fendles),
    ...moves.flatMap(({ before, after }) => [...before, ...after]),
  ])
  const gone = await tx.getAll<{ id: FendleId }>(
    Sql`SELECT id FROM categories WHERE deleted_at IS NOT NULL AND id IN ${JSON_LIST_SQL}`,
    [JSON.stringify([...fendleIds])],
  )
  const pending = await tx.getAll<{ noteId: NoteId; opId: string }>(
    Sql`SELECT item_id AS noteId, max(op_id) AS opId FROM note_fendle_moves
    WHERE state = 'pending' AND item_id IN ${JSON_LIST_SQL} GROUP BY item_id`,
    [noteIds],
  )
  const canonicalIds = await canonicalFendleIds(tx, [...fendleIds])
  return {
    notes: new Map(notes.flatMap((note) => (note.isGone ? [] : [[note.id, note] as const]))),
    gone: new Set(gone.map(({ id }) => id)),
    toCanonical: (ids) => [...new Set(ids.map((id) => canonicalIds.get(id) ?? id))],
    latestPending: new Map(pending.map(({ noteId, opId }) => [noteId, opId])),
  }
}

function reasonNotToUndo(
  { opId, noteId, after, state }: FendleMove,
  { notes, toCanonical, latestPending }: Situation,
): 'already-settled' | 'changed-since' | null {
  if (state !== 'pending' && state !== 'sent' && state !== 'acknowledged') return 'already-settled'
  const note = notes.get(noteId)
  if (!note || !isSameSet(toCanonical(note.fendles), toCanonical(after))) return 'changed-since'
  // The note may have been moved away and back since. If those moves are still queued, they build
  // on this one, so this one can't be removed from the queue.
  const hasLaterMove = (latestPending.get(noteId) ?? opId) > opId
  return state === 'pending' && hasLaterMove ? 'changed-since' : null
}

/**
 * Undoes moves by queueing opposite ones. Used for moves that can't just be removed from the queue: the server may know
 * about them, or they took a note off a fendle that has since been deleted.
 */
async function moveBack(
  ctx: WriteContext,
  moves: readonly FendleMove[],
  { notes, gone, toCanonical }: Situation,
): Promise<[string, FendleMoveUndo][]> {
  if (moves.length === 0) return []
  const inboxId = await liveInboxId(ctx.tx)
  const targets = new Map(
    moves.map(({ noteId, before }) => {
      const remaining = toCanonical(before.filter((id) => !gone.has(id)))
      // If all the note's earlier fendles have been deleted, it goes to the Inbox, like other notes
      // whose fendles were deleted.
      const isStranded = remaining.length === 0 && before.length > 0
      return [noteId, isStranded && inboxId !== null ? [inboxId] : remaining]
    }),
  )
  const moving = [...targets.keys()].flatMap((noteId) => notes.get(noteId) ?? [])
  const changes = await moveNotes(ctx, moving, (current, id) => targets.get(id) ?? current)
  const backByNote = new Map(changes.map(({ noteId, opId }) => [noteId, opId]))
  const undos = moves.map(({ opId, noteId }): [string, FendleMoveUndo] => {
    const undoOpId = backByNote.get(noteId)
    return undoOpId === undefined
      ? [opId, { outcome: 'nothing-to-undo', reason: 'already-settled' }]
      : [opId, { outcome: 'compensating', undoOpId }]
  })
  await changeState(
    ctx,
    undos.flatMap(([opId, { outcome }]) => (outcome === 'compensating' ? opId : [])),
    'undone',
  )
  return undos
}

/** Stops showing the failed move on the note's page. */
export async function markFendleMoveSeen(ctx: WriteContext, opId: string): Promise<void> {
  await ctx.tx.execute(Sql`UPDATE note_fendle_moves SET seen_at = ? WHERE op_id = ?`, [
    ctx.now,
    opId,
  ])
}

async function cancelMoves(ctx: WriteContext, opIds: readonly string[]): Promise<void> {
  if (opIds.length === 0) return
  const ids = JSON.stringify(opIds)
  // A bulk write doesn't mark the rows for upload. The server never received these moves, so it has nothing to reverse.
  await ctx.bulk(async () => {
    // Removes the filings that the moves added, and restores those that they removed.
    await ctx.tx.execute(
      Sql`UPDATE item_categories SET deleted_at = iif(deleted_at IS NULL, ?2, NULL), updated_at = ?2
      WHERE id IN (SELECT f.id FROM json_each(?1) op CROSS JOIN note_fendle_moves m ON m.op_id = op.value
        CROSS JOIN item_categories f ON f.item_id = m.item_id
        WHERE (f.deleted_at IS NULL) != (f.category_id IN (SELECT value FROM json_each(m.before_category_ids))))`,
      [ids, ctx.now],
    )
    await ctx.tx.execute(
      Sql`UPDATE items SET (classification_status, classification_is_guess) =
        (SELECT status_before, was_guess FROM note_fendle_moves
          WHERE item_id = items.id AND +op_id IN (SELECT value FROM json_each(?1)))
      WHERE id IN (SELECT item_id FROM note_fendle_moves WHERE op_id IN (SELECT value FROM json_each(?1)))`,
      [ids],
    )
  })
  await changeState(ctx, opIds, 'cancelled')
  await withdrawOps(ctx.tx, opIds)
}

async function changeState(
  { tx }: WriteContext,
  opIds: readonly string[],
  state: FendleMove['state'],
): Promise<void> {
  await tx.execute(Sql`UPDATE note_fendle_moves SET state = ? WHERE op_id IN ${JSON_LIST_SQL}`, [
    state,
    JSON.stringify(opIds),
  ])
}
