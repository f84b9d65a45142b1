import type { NoteId } from '@fendles/core/ids/recordId'
import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

type Sound = { recordingId: string; noteId: NoteId; byteSize: number }

/** Queues the file of a recording for upload. The file stays at `soundPath(recordingId)`. */
export async function addSound(
  ctx: WriteContext,
  { recordingId, noteId, byteSize }: Sound,
): Promise<void> {
  await ctx.upsert(files_to_send, {
    id: recordingId,
    belongs_to: 'recording',
    item_id: noteId,
    kind: 'audio',
    mime: 'audio/wav',
    byte_size: byteSize,
    created_at: ctx.now,
    updated_at: ctx.now,
  })
}
