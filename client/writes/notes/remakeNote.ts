import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import * as Y from 'yjs'
import { DELETED_HERE_PREFIX } from '../../schema/deletedHere'
import { checklistForNewNote } from '../checklists/typedLines'
import { textWithoutPlace } from '../note-document/ownText'
import {
  currentDocument,
  type NoteTexts,
  readStoredDocument,
  textsOf,
} from '../note-document/storedDocument'
import { restoresNote } from '../operations'
import { runWriteIn, type WriteContext } from '../runWrite'
import type { SettleStep } from '../settleStep'
import { withTextAtEnd } from './addToNote'
import { makeNote } from './makeNote'
import { noteFromTexts } from './unfinishedNote'

// After a while the server removes deleted notes for good. A device that was offline for longer may
// still change or restore such a note. Its text is then saved as a new note with a new id. With the
// old id, devices would merge the new note with their old copy, and text would appear twice.

/** Saves the text as a new note, unless the note was deleted on this device. */
export async function saveTextOfGoneNote(ctx: WriteContext, noteId: NoteId): Promise<void> {
  const wasDeletedHere = await ctx.tx.get(Sql`SELECT 1 FROM client_state WHERE name = ?`, [
    DELETED_HERE_PREFIX + noteId,
  ])
  const stored = await readStoredDocument(ctx.tx, noteId)
  const document = currentDocument(stored)
  const { title, body } = textsOf(document)
  const typed = stored.updates.map(({ bytes }) => Y.decodeUpdate(bytes))
  const texts = { title, body: withTextAtEnd(body, textWithoutPlace(document, typed)) }
  document.destroy()
  await forgetDocument(ctx, noteId)
  if (wasDeletedHere || (texts.title + texts.body).trim() === '') return
  const { id } = await makeNote(ctx, noteFromTexts(texts))
  await moveUnsentFiles(ctx, noteId, id)
  await checklistForNewNote(ctx, id)
}

/** Saves a note as a new one if the person restored it after the server had removed it. */
export const settleNoteRestore: SettleStep = {
  async refused(tx, op) {
    if (!restoresNote(op)) return
    const sql = Sql`SELECT user_id AS userId FROM items WHERE id = ? AND deleted_at IS NULL`
    const note = await tx.get<{ userId: AccountId }>(sql, [op.entityId])
    if (note) await runWriteIn(tx, remakeNote, [op.entityId], note)
  },
  isNoLoss: restoresNote,
}

/** Saves the note, with its sub-notes, under a new id. */
export async function remakeNote(
  ctx: WriteContext,
  noteId: NoteId,
  parentNoteId?: NoteId,
): Promise<void> {
  const note = await ctx.tx.get<NoteTexts>(
    Sql`SELECT ifnull(title, '') AS title, content AS body FROM items WHERE id = ?`,
    [noteId],
  )
  if (!note) return
  const { id } = await makeNote(ctx, { ...noteFromTexts(note), parentNoteId })
  await moveUnsentFiles(ctx, noteId, id)
  await checklistForNewNote(ctx, id)
  await forgetDocument(ctx, noteId)
  const subnotes = await ctx.tx.getAll<{ id: NoteId }>(
    Sql`SELECT id FROM items WHERE parent_item_id = ? AND deleted_at IS NULL`,
    [noteId],
  )
  for (const subnote of subnotes) await remakeNote(ctx, subnote.id, id)
}

/** Files that the server has already are copied there when it creates the new note. */
async function moveUnsentFiles({ tx, now }: WriteContext, from: NoteId, to: NoteId): Promise<void> {
  await tx.execute(
    Sql`UPDATE files_to_send SET item_id = ?, updated_at = ?
    WHERE item_id = ? AND belongs_to = 'attachment'`,
    [to, now, from],
  )
}

async function forgetDocument({ tx }: WriteContext, noteId: NoteId): Promise<void> {
  await tx.execute(Sql`DELETE FROM note_text_updates WHERE item_id = ?`, [noteId])
  await tx.execute(Sql`DELETE FROM note_text_docs WHERE item_id = ?`, [noteId])
}
