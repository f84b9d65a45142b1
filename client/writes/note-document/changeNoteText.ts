import type { NoteId } from '@fendles/core/ids/recordId'
import { editText } from '@fendles/core/note-document/editText'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { planMerge } from '@fendles/core/text-merge/merge'
import type { WriteContext } from '../runWrite'
import { readKnownMembership } from './changeStoredDocument'
import { editNoteDocument } from './editNoteDocument'

// Changes a note's text from outside the editor, either through the note's document or, if that can't be changed now,
// as an operation that the server applies to the document. Never both, or the text would be added twice.

type NewText = {
  noteId: NoteId
  content: string
  /** The text that the change was based on, if the note may have changed since. */
  base?: string
}

export async function changeNoteText(ctx: WriteContext, change: NewText): Promise<void> {
  const { noteId, content, base } = change
  const texts = await editNoteDocument(ctx, noteId, (document, visibleText) => {
    const body = document.getText('body')
    editText(body, planMerge(base ?? visibleText, body.toString(), content).edits)
  })
  if (!texts) await sendText(ctx, change)
}

/** Also works for a note that isn't on this device. */
async function sendText(ctx: WriteContext, change: NewText): Promise<void> {
  const { noteId, content: wanted, base } = change
  const note = await ctx.tx.get<{ content: string }>(Sql`SELECT content FROM items WHERE id = ?`, [
    noteId,
  ])
  const content = note ? planMerge(base ?? note.content, note.content, wanted).result : wanted
  await ctx.update(notes, noteId, { content, client_updated_at: ctx.now, updated_at: ctx.now })
  const payload = { content, contentBase: note?.content ?? base }
  const knownMembership = await readKnownMembership(ctx.tx, noteId)
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload, knownMembership })
}

export async function saveNoteTitle(
  ctx: WriteContext,
  { noteId, title }: { noteId: NoteId; title: string | null },
): Promise<void> {
  const texts = await editNoteDocument(ctx, noteId, (document) => {
    const text = document.getText('title')
    editText(text, diffToEdits(text.toString(), title ?? ''))
  })
  if (texts) return
  const note = await ctx.tx.get<{ title: string | null }>(
    Sql`SELECT title FROM items WHERE id = ?`,
    [noteId],
  )
  await ctx.update(notes, noteId, { title, client_updated_at: ctx.now, updated_at: ctx.now })
  const payload = { title, titleBase: note?.title }
  const knownMembership = await readKnownMembership(ctx.tx, noteId)
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload, knownMembership })
}
