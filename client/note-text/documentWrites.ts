import { notes } from '@fendles/core/schema/notes'
import { shared_note_copies } from '@fendles/core/schema/sharingTables'
import { note_text_docs, note_text_updates } from '../schema/deviceTables'
import type { WriteContext } from '../writes/runWrite'
import type { NoteWords } from './storedDocument'

// How a note's document changes on this device. Its row, which lists and the search read, always
// changes with it.

export type TypedUpdate = {
  noteId: string
  id: string
  bytes: Uint8Array
  /** All words of the note, with this update. */
  words: NoteWords
  /** The document without what the server lacks, for a note that has none stored yet. */
  confirmed: () => Uint8Array
}

/** Keeps what was written in a note until the server has it. */
export async function saveTypedUpdate(ctx: WriteContext, typed: TypedUpdate): Promise<void> {
  const { noteId, id, bytes, words, confirmed } = typed
  if (!(await ctx.tx.get('SELECT 1 FROM note_text_docs WHERE item_id = ?', [noteId]))) {
    await ctx.insert(note_text_docs, { item_id: noteId, state: confirmed(), updated_at: ctx.now })
  }
  const update = { id, item_id: noteId, update_bytes: bytes, created_at: ctx.now }
  await ctx.insert(note_text_updates, update)
  await showWords(ctx, noteId, words)
}

export type ConfirmedState = {
  noteId: string
  /** The document as the server has it. */
  state: Uint8Array
  /** The updates that are in it, so that nobody has to keep them any more. */
  updateIds: readonly string[]
  /** Null while newer words are about to be saved. */
  words: NoteWords | null
}

export async function saveConfirmedState(
  ctx: WriteContext,
  { noteId, state, updateIds, words }: ConfirmedState,
): Promise<void> {
  await ctx.upsert(note_text_docs, { item_id: noteId, state, updated_at: ctx.now })
  await ctx.tx.execute(
    'DELETE FROM note_text_updates WHERE id IN (SELECT value FROM json_each(?))',
    [JSON.stringify(updateIds)],
  )
  if (words) await showWords(ctx, noteId, words)
}

/** In bulk, because the words reach the server by the document. */
export function showWords(
  ctx: WriteContext,
  noteId: string,
  { title, body }: NoteWords,
): Promise<void> {
  const columns = { title: title || null, content: body, updated_at: ctx.now }
  return ctx.bulk(async () => {
    await ctx.update(notes, noteId, columns)
    await ctx.update(shared_note_copies, noteId, columns)
  })
}
