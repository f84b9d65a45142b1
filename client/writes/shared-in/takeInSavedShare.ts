import { timeBound } from '@fendles/core/dates/rowTime'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { type ShareCapture, shareCaptureContent } from '@fendles/core/wire/shareCapture'
import { deleteNotes } from '../notes/deleteNotes'
import { insertNote } from '../notes/makeNote'
import type { WriteContext } from '../runWrite'

/** What a share sheet saved without the app, in its latest revision. */
export type SavedShare = {
  /** Of the note that it becomes. */
  id: NoteId
  madeAt: string
  isUndone: boolean
  share: ShareCapture
}

/**
 * Makes a note of what the share sheet saved. The note may be here already, from the server or from
 * an earlier revision, and its words may have changed: only the server knows which of these are new.
 */
export async function takeInSavedShare(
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
