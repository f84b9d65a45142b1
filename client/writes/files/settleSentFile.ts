import type { NoteId } from '@fendles/core/ids/recordId'
import { attachments, recordings } from '@fendles/core/schema/noteTables'
import type { WaitingFile } from '../../reads/files/waitingFiles'
import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

/**
 * Removes an uploaded file from the upload queue, and updates the note's synced rows right away.
 * Otherwise, the file would be missing from the note until the next sync.
 */
export async function settleSentFile(
  ctx: WriteContext,
  file: WaitingFile,
  noteId: NoteId,
): Promise<void> {
  const { id } = file
  const isWaiting = await ctx.remove(files_to_send, id)
  if (!isWaiting) return
  await ctx.bulk(async () => {
    if (file.belongs_to === 'recording') {
      await ctx.update(recordings, id, { audio_uploaded: true })
      return
    }
    await ctx.upsert(attachments, {
      id,
      item_id: noteId,
      kind: file.kind,
      mime: file.mime,
      filename: file.filename,
      // Unknown if the server copied the content of a file that this device never had.
      byte_size: file.byte_size || null,
      width: file.width,
      height: file.height,
      duration_sec: file.duration_sec,
      display_inline: file.display_inline === 1,
      created_at: file.created_at,
    })
  })
}
