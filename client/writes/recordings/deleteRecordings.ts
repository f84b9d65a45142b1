import { recordings } from '@fendles/core/schema/noteTables'
import type { WaitingFile } from '../../reads/files/waitingFiles'
import { cancelUpload, resumeUpload } from '../files/waitingFile'
import type { WriteContext } from '../runWrite'
import { sendRecordingChanges } from './sendRecordingChanges'

type DeletedRecording = { id: string; waiting: WaitingFile | null }

/** Keeps the sound files, so that the recordings can be restored. `sweepFiles` deletes them later. */
export async function deleteRecordings(
  ctx: WriteContext,
  ids: readonly string[],
): Promise<DeletedRecording[]> {
  const deleted: DeletedRecording[] = []
  for (const id of ids) {
    deleted.push({ id, waiting: await cancelUpload(ctx, id) })
    await ctx.update(recordings, id, { deleted_at: ctx.now, updated_at: ctx.now })
    await ctx.queue({ entity: 'recording', entityId: id, op: 'delete', payload: {} })
  }
  return deleted
}

export async function restoreRecordings(
  ctx: WriteContext,
  deleted: readonly DeletedRecording[],
): Promise<void> {
  for (const { id, waiting } of deleted) {
    await ctx.update(recordings, id, { deleted_at: null, updated_at: ctx.now })
    await sendRecordingChanges(ctx, id)
    if (waiting) await resumeUpload(ctx, waiting)
  }
}
