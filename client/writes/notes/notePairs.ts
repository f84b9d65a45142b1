import type { NoteId } from '@fendles/core/ids/recordId'
import { note_pairs } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { Sql } from '@fendles/core/schema/sql'
import { type notePairKindSchema, orderNotePair } from '@fendles/core/wire/notePairs'
import type { z } from 'zod'
import type { WriteContext } from '../runWrite'
import { ChangedSinceError, NotePageRuleError } from './notePageRuleError'

type PairKind = z.infer<typeof notePairKindSchema>

type TwoNotes = {
  /** The note whose page is open. */
  noteId: NoteId
  otherNoteId: NoteId
}

type NotePairChange = TwoNotes & { before: PairKind | null; after: PairKind | null }

/** Links two notes, or marks them as unrelated. */
export async function setNotePair(
  ctx: WriteContext,
  { kind, ...notes }: TwoNotes & { kind: PairKind },
): Promise<NotePairChange> {
  if (notes.noteId.toLowerCase() === notes.otherNoteId.toLowerCase()) {
    throw new NotePageRuleError('A note can’t be linked with itself.')
  }
  const change = { ...notes, before: await kindOf(ctx, notes), after: kind }
  await savePair(ctx, change)
  return change
}

/** Null if the two notes aren't a pair of this kind. */
export async function clearNotePair(
  ctx: WriteContext,
  { kind, ...notes }: TwoNotes & { kind: PairKind },
): Promise<NotePairChange | null> {
  if ((await kindOf(ctx, notes)) !== kind) return null
  const change = { ...notes, before: kind, after: null }
  await savePair(ctx, change)
  return change
}

export async function undoNotePair(ctx: WriteContext, change: NotePairChange): Promise<void> {
  const { before, after } = change
  if ((await kindOf(ctx, change)) !== after) throw new ChangedSinceError()
  await savePair(ctx, { ...change, before: after, after: before })
}

async function kindOf({ tx }: WriteContext, notes: TwoNotes): Promise<PairKind | null> {
  const pair = await tx.get<{ kind: PairKind }>(
    Sql`SELECT kind FROM note_pairs WHERE id = ? AND deleted_at IS NULL`,
    [rowOf(notes).id],
  )
  return pair?.kind ?? null
}

async function savePair(ctx: WriteContext, change: NotePairChange): Promise<void> {
  const { noteId: entityId, otherNoteId: otherItemId, before, after } = change
  const { now } = ctx
  const row = rowOf(change)
  if (after !== null) {
    const times = { created_at: now, updated_at: now, deleted_at: null }
    await ctx.upsert(note_pairs, { ...row, kind: after, ...times })
    const payload = { otherItemId, kind: after }
    await ctx.queue({ entity: 'note_pair', entityId, op: 'upsert', payload })
  } else if (before !== null) {
    await ctx.update(note_pairs, row.id, { deleted_at: now, updated_at: now })
    const payload = { otherItemId, kind: before }
    await ctx.queue({ entity: 'note_pair', entityId, op: 'delete', payload })
  }
}

function rowOf({ noteId, otherNoteId }: TwoNotes) {
  const { noteA, noteB } = orderNotePair(noteId, otherNoteId)
  return { id: pairId(noteA, noteB), item_a: noteA, item_b: noteB }
}
