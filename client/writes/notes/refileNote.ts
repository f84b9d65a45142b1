import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { liveInboxId } from '../fendles/liveFendles'
import type { WriteContext } from '../runWrite'
import { fendlesOfNote } from './noteFilings'
import { requestNoteFiling } from './requestNoteFiling'

/**
 * Asks the server again where to file a note, because it may fit somewhere now that its text has changed. Only affects
 * notes that the server left in the Inbox or on no fendle.
 */
export async function refileNote(ctx: WriteContext, noteId: NoteId): Promise<void> {
  const wasHandledByServer = await ctx.tx.get(
    Sql`SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL AND status <> 'archived'
      AND classification_status IN ('classified', 'failed')`,
    [noteId],
  )
  if (!wasHandledByServer) return
  const inboxId = await liveInboxId(ctx.tx)
  const fendleIds = await fendlesOfNote(ctx.tx, noteId)
  if (fendleIds.every((id) => id === inboxId)) await requestNoteFiling(ctx, { noteId })
}
