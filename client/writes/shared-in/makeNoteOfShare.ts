import { timeBound } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { type ShareCapture, shareCaptureContent } from '@fendles/core/wire/shareCapture'
import { deleteNotes } from '../notes/deleteNotes'
import { insertNote } from '../notes/makeNote'
import type { WriteContext } from '../runWrite'

/** What the share sheet saved without opening the app, including later changes in the sheet. */
export type SavedShare = {
  id: NoteId
  madeAt: string
  isUndone: boolean
  share: ShareCapture
}

/**
 * Creates a note from what the share sheet saved. If the note already exists, the server merges
 * what has changed in the share into the note's text.
 */
export async function makeNoteOfShare(
  ctx: WriteContext,
  { id, madeAt, isUndone, share }: SavedShare,
): Promise<void> {
  if (isUndone) {
    await deleteNotes(ctx, [id])
    return
  }
  const sql = Sql`SELECT deleted_at AS deletedAt FROM items WHERE id = ?`
  const note = await ctx.tx.get<{ deletedAt: string | null }>(sql, [id])
  if (note?.deletedAt) return
  if (!note) {
    const content = shareCaptureContent(share.sharedText, share.context)
    await insertNote(ctx, { id, content, madeAt: timeBound(madeAt) })
  }
  const op = { entity: 'share_capture', entityId: id, op: 'upsert', payload: share } as const
  await ctx.queue(op, { clientUpdatedAt: madeAt })
}
