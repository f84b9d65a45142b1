import { noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { note_fendle_moves } from '../../schema/deviceTables'
import { fileableFendle } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { fendlesOfNote, saveFiling } from './noteFilings'

/** What `undoFendleChanges` takes back, and what tells who gains or loses sight of a note. */
export type FendleChange = { noteId: string; before: string[]; after: string[]; opId: string }

/** Puts a note on exactly these fendles. Null when it is on them already. */
export async function setNoteFendles(
  ctx: WriteContext,
  { noteId, fendles }: { noteId: string; fendles: readonly string[] },
): Promise<FendleChange | null> {
  const before = await fendlesOfNote(ctx.tx, noteId)
  const after = [...new Set(fendles)]
  if (isSameSet(before, after)) return null
  const note = await noteBefore(ctx, noteId)

  await saveFilings(ctx, noteId, after)
  await ctx.update(notes, noteId, {
    classification_status: 'corrected',
    classification_is_guess: false,
    client_updated_at: ctx.now,
    updated_at: ctx.now,
  })
  const payload = {
    itemId: noteId,
    itemContent: note.content,
    field: 'categories',
    oldValue: before,
    newValue: after,
    expectedCategoryIds: before,
    expectedMembershipRevision: note.revision ?? undefined,
  } as const
  const { opId } = await ctx.queue({
    entity: 'correction',
    entityId: noteId,
    op: 'upsert',
    payload,
  })
  await ctx.insert(note_fendle_moves, {
    op_id: opId,
    item_id: noteId,
    before_category_ids: before,
    after_category_ids: after,
    status_before: note.status,
    was_guess: note.isGuess === 1,
    created_at: ctx.now,
  })
  return { noteId, before, after, opId }
}

export type FilingOutcome =
  | { outcome: 'applied'; change: FendleChange }
  | { outcome: 'already-there' }
  | { outcome: 'conflict'; reason: 'note-gone' | 'note-archived' | 'destination-missing' }

/** The same towards a fendle, from what the note is on by now, which a screen may not know yet. */
export async function setNoteFendlesResolved(
  ctx: WriteContext,
  options: {
    noteId: string
    destinationId: string
    resolveAfterIds(current: string[]): readonly string[]
  },
): Promise<FilingOutcome> {
  const { noteId, destinationId, resolveAfterIds } = options
  const note = await ctx.tx.get<{ status: string }>(
    'SELECT status FROM items WHERE id = ? AND deleted_at IS NULL',
    [noteId],
  )
  if (!note) return { outcome: 'conflict', reason: 'note-gone' }
  if (note.status === 'archived') return { outcome: 'conflict', reason: 'note-archived' }
  if (!(await fileableFendle(ctx.tx, destinationId))) {
    return { outcome: 'conflict', reason: 'destination-missing' }
  }
  const fendles = resolveAfterIds(await fendlesOfNote(ctx.tx, noteId))
  const change = await setNoteFendles(ctx, { noteId, fendles })
  return change ? { outcome: 'applied', change } : { outcome: 'already-there' }
}

export function isSameSet(a: readonly string[], b: readonly string[]): boolean {
  return new Set(a).size === new Set(b).size && a.every((id) => b.includes(id))
}

type NoteBefore = { content: string; status: string; isGuess: number; revision: number | null }

async function noteBefore({ tx }: WriteContext, noteId: string): Promise<NoteBefore> {
  const note = await tx.get<NoteBefore>(
    // The answer to an earlier move may be newer than the downloaded row.
    `SELECT content, classification_status AS status, classification_is_guess AS isGuess,
      (SELECT max(revision) FROM (SELECT i.membership_revision AS revision
        UNION ALL SELECT acknowledged_revision FROM note_fendle_moves WHERE item_id = i.id)
      ) AS revision
    FROM items i WHERE id = ?`,
    [noteId],
  )
  if (note) return note
  throw new WriteContractError(`Note ${noteId} is not on this computer, so it cannot be filed.`)
}

/** All by the person, also where the server had chosen a fendle that stays. */
async function saveFilings(ctx: WriteContext, noteId: string, fendles: string[]): Promise<void> {
  const filings = await ctx.tx.getAll<{ id: string; fendleId: string }>(
    `SELECT id, category_id AS fendleId FROM item_categories
    WHERE item_id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  for (const { id, fendleId } of filings) {
    const change = fendles.includes(fendleId) ? { assigned_by: 'user' } : { deleted_at: ctx.now }
    await ctx.update(noteFilings, id, { ...change, updated_at: ctx.now })
  }
  const filed = new Set(filings.map(({ fendleId }) => fendleId))
  for (const fendleId of fendles) {
    if (!filed.has(fendleId)) await saveFiling(ctx, noteId, fendleId)
  }
}
