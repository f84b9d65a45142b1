import { hasFile, replaceFiles } from '@fendles/core/files/fileLinks'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'
import { addFile, type PickedFile } from './addFile'

/**
 * Adds the files that restored text links to and that were never stored, because the app was closed right after the
 * text had been pasted. Otherwise, all devices would wait for them.
 */
export async function addLostFiles(
  ctx: WriteContext,
  noteId: NoteId,
  { before, body }: { before: string; body: string },
): Promise<void> {
  const linked: Pick<PickedFile, 'id' | 'kind' | 'name'>[] = []
  replaceFiles(body, ({ id, isPicture, caption, rawText }) => {
    if (id !== null && !hasFile(before, id))
      linked.push({ id, kind: isPicture ? 'image' : 'file', name: caption || null })
    return rawText
  })
  for (const file of linked) {
    const isKnown = await ctx.tx.get(
      Sql`SELECT 1 FROM attachments WHERE id = ?1 UNION ALL SELECT 1 FROM files_to_send WHERE id = ?1`,
      [file.id],
    )
    if (isKnown) continue
    const mime = file.kind === 'image' ? 'image/jpeg' : 'application/octet-stream'
    await addFile(ctx, { ...file, noteId, mime, byteSize: 0, inline: true, isComing: true })
  }
}
