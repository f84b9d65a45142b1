import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { isSameSet } from '@fendles/core/values/isSameSet'
import type { LibraryReader } from '../../database/port'
import { type FendleMove, readFendleMoves } from '../../reads/fendleMoves'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { liveInboxId } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { withdrawOps } from '../withdrawOps'
import { keptFendleIds } from './keptFendles'
import { type FendleChange, type FiledNote, moveNotes, readFiledNotes } from './setNoteFendles'

export type FendleMoveUndo =
  /** The server never hears of the move. */
  | { outcome: 'cancelled' }
  /** Another move takes it back there too. */
  | { outcome: 'compensating'; undoOpId: string }
  | { outcome: 'nothing-to-undo'; reason: 'no-record' | 'already-settled' | 'changed-since' }

export async function undoFendleMove(ctx: WriteContext, opId: string): Promise<FendleMoveUndo> {
  const undos = await undoMoves(ctx, [opId])
  return undos.get(opId) ?? NO_RECORD
}

const NO_RECORD = { outcome: 'nothing-to-undo', reason: 'no-record' } as const

/** Undoes each change whose note is still where it put it. */
export async function undoFendleChanges(ctx: WriteContext, changes: readonly FendleChange[]) {
  const undos = await undoMoves(
    ctx,
    changes.map(({ opId }) => opId),
  )
  const isUndone = ({ opId }: FendleChange) =>
    (undos.get(opId) ?? NO_RECORD).outcome !== 'nothing-to-undo'
  return {
    undone: changes.filter(isUndone),
    changedSince: changes.filter((change) => !isUndone(change)),
  }
}

/** All in a few statements: thousands of notes may have moved at once. */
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
    const reason = whyItStays(move, situation)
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

/** What has become of the notes and fendles of some moves. */
type Situation = {
  /** By note, without those that are gone. */
  notes: ReadonlyMap<NoteId, FiledNote>
  /** Fendles deleted since. A shared fendle has no row of its own and counts as there. */
  gone: ReadonlySet<FendleId>
  /** The fendles as the server knows them. */
  kept(ids: readonly FendleId[]): FendleId[]
  /** The latest move of each note that waits to be sent. */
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
  const keptIds = await keptFendleIds(tx, [...fendleIds])
  return {
    notes: new Map(notes.flatMap((note) => (note.isGone ? [] : [[note.id, note] as const]))),
    gone: new Set(gone.map(({ id }) => id)),
    kept: (ids) => [...new Set(ids.map((id) => keptIds.get(id) ?? id))],
    latestPending: new Map(pending.map(({ noteId, opId }) => [noteId, opId])),
  }
}

function whyItStays(
  { opId, noteId, after, state }: FendleMove,
  { notes, kept, latestPending }: Situation,
): 'already-settled' | 'changed-since' | null {
  if (state !== 'pending' && state !== 'sent' && state !== 'acknowledged') return 'already-settled'
  const note = notes.get(noteId)
  if (!note || !isSameSet(kept(note.fendles), kept(after))) return 'changed-since'
  // A later move builds on this one, so it stays with it. The note may be back where this one put it.
  const hasLaterMove = (latestPending.get(noteId) ?? opId) > opId
  return state === 'pending' && hasLaterMove ? 'changed-since' : null
}

/** Undoes what the server knows of, or what leads to deleted fendles, by further moves. */
async function moveBack(
  ctx: WriteContext,
  moves: readonly FendleMove[],
  { notes, gone, kept }: Situation,
): Promise<[string, FendleMoveUndo][]> {
  if (moves.length === 0) return []
  const inboxId = await liveInboxId(ctx.tx)
  const targets = new Map(
    moves.map(({ noteId, before }) => {
      const left = kept(before.filter((id) => !gone.has(id)))
      // Where its deletion would have put the note.
      const isStranded = left.length === 0 && before.length > 0
      return [noteId, isStranded && inboxId !== null ? [inboxId] : left]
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

/** The person knows that the move failed, so its note needn't say so any longer. */
export async function markFendleMoveSeen(ctx: WriteContext, opId: string): Promise<void> {
  await ctx.tx.execute(Sql`UPDATE note_fendle_moves SET seen_at = ? WHERE op_id = ?`, [
    ctx.now,
    opId,
  ])
}

/** The server never hears of them. */
async function cancelMoves(ctx: WriteContext, opIds: readonly string[]): Promise<void> {
  if (opIds.length === 0) return
  const ids = JSON.stringify(opIds)
  // In bulk, because the server has nothing to hear of it.
  await ctx.bulk(async () => {
    await ctx.tx.execute(
      Sql`WITH changed AS (
        SELECT f.id, f.category_id IN (SELECT value FROM json_each(m.before_category_ids)) AS wasOn
        FROM json_each(?1) op CROSS JOIN note_fendle_moves m ON m.op_id = op.value
        CROSS JOIN item_categories f ON f.item_id = m.item_id)
      UPDATE item_categories SET deleted_at = iif(wasOn, NULL, ?2), updated_at = ?2
      FROM changed WHERE changed.id = item_categories.id AND (deleted_at IS NULL) != wasOn`,
      [ids, ctx.now],
    )
    await ctx.tx.execute(
      Sql`UPDATE items SET classification_status = m.status_before, classification_is_guess = m.was_guess
      FROM json_each(?1) op CROSS JOIN note_fendle_moves m ON m.op_id = op.value
      WHERE items.id = m.item_id`,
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
