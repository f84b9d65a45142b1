import { attachments } from '@fendles/core/schema/noteTables'
import type { WaitingFile } from '../../files/waitingFiles'
import type { WriteContext } from '../runWrite'
import { sendAfterAll, sendNoLonger } from './waitingFile'

/** What `restoreFile` needs to bring a file back. */
export type DeletedFile = { id: string; waiting: WaitingFile | null }

/** Takes a file off its note, whether the server has it or not yet. */
export async function deleteFile(ctx: WriteContext, id: string): Promise<DeletedFile> {
  const waiting = await sendNoLonger(ctx, id)
  // The server may have a waiting one too, if only its last answer was lost.
  await markFile(ctx, { id, isDeleted: true })
  return { id, waiting }
}

export async function restoreFile(ctx: WriteContext, { id, waiting }: DeletedFile): Promise<void> {
  await markFile(ctx, { id, isDeleted: false })
  if (waiting) await sendAfterAll(ctx, waiting)
}

async function markFile(
  ctx: WriteContext,
  { id, isDeleted }: { id: string; isDeleted: boolean },
): Promise<void> {
  await ctx.update(attachments, id, { deleted_at: isDeleted ? ctx.now : null })
  const op = isDeleted ? 'delete' : 'upsert'
  await ctx.queue({ entity: 'attachment', entityId: id, op, payload: {} })
}
