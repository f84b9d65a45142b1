import { timeBound } from '@fendles/core/dates/rowTime'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { linkForNote } from '@fendles/core/links/linkForNote'
import { initialNoteState } from '@fendles/core/note-document/initialNoteState'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { WriteContractError } from '@fendles/core/schema/writeContractError'
import { note_text_docs } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'
import { addNoteToFendle } from './noteFilings'

export type NewNote = {
  id?: NoteId
  content: string
  title?: string | null
  /** How the note was created. The default is "text". */
  source?: string
  fendles?: readonly FendleId[]
  /** When the person wrote the note, if it couldn't be saved immediately. */
  madeAt?: string
  parentNoteId?: NoteId
}

type MadeNote = {
  id: NoteId
  /** The operation that creates the note on the server. */
  opId: string
}

export async function makeNote(ctx: WriteContext, note: NewNote): Promise<MadeNote> {
  const { id = ctx.newId(), content, title = null, source = 'text', fendles = [] } = note
  const { parentNoteId } = note
  if (content === '') throw new Error('Write something or add a file first.')
  const madeAt = note.madeAt ? timeBound(note.madeAt) : ctx.now
  await insertNote(ctx, { id, content, title, source, madeAt, parentNoteId })

  const payload = {
    content,
    source,
    title: title || undefined,
    parentItemId: parentNoteId,
  }
  const op = { entity: 'item', entityId: id, op: 'upsert', payload } as const
  // The server uses the operation's time as the note's creation time.
  const { opId } = await ctx.queue(op, { clientUpdatedAt: madeAt })
  for (const fendleId of new Set(fendles)) await addNoteToFendle(ctx, id, fendleId)
  return { id, opId }
}

type NoteRows = Omit<NewNote, 'fendles'> & { id: NoteId; madeAt: string }

/** Inserts only the rows of a new note. The caller queues the operation that creates it on the server. */
export async function insertNote(ctx: WriteContext, note: NoteRows): Promise<void> {
  const { id, content, title = null, source = 'text', madeAt, parentNoteId } = note
  await ctx.insert(notes, {
    id,
    user_id: ctx.userId,
    title,
    content,
    source,
    source_url: linkForNote({ content }),
    // Subnotes belong to their note and are never filed.
    classification_status: parentNoteId ? 'corrected' : 'pending',
    parent_item_id: parentNoteId,
    client_updated_at: madeAt,
    created_at: madeAt,
    updated_at: ctx.now,
  })
  const state = initialNoteState({ title: title ?? '', body: content })
  await ctx.insert(note_text_docs, { item_id: id, state, updated_at: ctx.now })
}

/**
 * Saves a note, or returns null if it was already saved. With "resume", throws instead if the saved
 * note has been changed or deleted since.
 */
export async function captureNote(
  ctx: WriteContext,
  note: NewNote & { id: string },
  ifSaved: 'skip' | 'resume',
): Promise<MadeNote | null> {
  const saved = await ctx.tx.get<{ content: string; deletedAt: string | null }>(
    Sql`SELECT content, deleted_at AS deletedAt FROM items WHERE id = ?`,
    [note.id],
  )
  if (!saved) return makeNote(ctx, note)
  const isUnchanged = saved.deletedAt === null && saved.content === note.content
  if (ifSaved === 'skip' || isUnchanged) return null
  throw new WriteContractError(
    'This saved note changed before its unfinished files were restored. Your draft is still on this phone.',
  )
}
