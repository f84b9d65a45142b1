import { withoutFile } from '@fendles/core/files/fileLinks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { attachments } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { fileRead } from '../../reads/files/noteFiles'
import type { WaitingFile } from '../../reads/files/waitingFiles'
import { readOnce } from '../../reads/makeRead'
import { changeNoteText } from '../note-document/changeNoteText'
import type { WriteContext } from '../runWrite'
import { cancelUpload, resumeUpload } from './waitingFile'

type DeletedFile = { id: string; waiting: WaitingFile | null; text: TakenText | null }

type TakenText = { noteId: NoteId; before: string; after: string }

export async function deleteFile(ctx: WriteContext, id: string): Promise<DeletedFile> {
  const [file] = await readOnce(ctx.tx, fileRead(id))
  const text = await takeOutOfText(ctx, id)
  const waiting = await cancelUpload(ctx, id)
  // A picture in the text is deleted with its line. If another device has moved that line, the picture stays.
  // Tell the server about other files even if they were still waiting to be uploaded. The upload may have succeeded
  // although the response was lost.
  if (!text || !file?.inline) await markFile(ctx, { id, isDeleted: true })
  return { id, waiting, text }
}

async function takeOutOfText(ctx: WriteContext, id: string): Promise<TakenText | null> {
  const note = await ctx.tx.get<{ noteId: NoteId; before: string }>(
    Sql`SELECT id AS noteId, content AS before FROM items WHERE id IN (
      SELECT item_id FROM attachments WHERE id = ?1
      UNION SELECT item_id FROM files_to_send WHERE id = ?1)`,
    [id],
  )
  if (!note) return null
  const after = withoutFile(note.before, id)
  if (after === note.before) return null
  await changeNoteText(ctx, { noteId: note.noteId, content: after, base: note.before })
  return { ...note, after }
}

export async function restoreFile(
  ctx: WriteContext,
  { id, waiting, text }: DeletedFile,
): Promise<void> {
  await markFile(ctx, { id, isDeleted: false })
  if (waiting) await resumeUpload(ctx, waiting)
  if (!text) return
  const { noteId, before, after } = text
  await changeNoteText(ctx, { noteId, content: before, base: after })
}

async function markFile(
  ctx: WriteContext,
  { id, isDeleted }: { id: string; isDeleted: boolean },
): Promise<void> {
  await ctx.update(attachments, id, { deleted_at: isDeleted ? ctx.now : null })
  const op = isDeleted ? 'delete' : 'upsert'
  await ctx.queue({ entity: 'attachment', entityId: id, op, payload: {} })
}
