import { Sql } from '@fendles/core/schema/sql'
import type { WaitingFile } from '../../reads/files/waitingFiles'
import { files_to_send } from '../../schema/deviceTables'
import type { WriteContext } from '../runWrite'

/** Returns null if the file wasn't waiting to be uploaded. */
export async function cancelUpload(ctx: WriteContext, id: string): Promise<WaitingFile | null> {
  const waiting = await ctx.tx.get<WaitingFile>(Sql`SELECT * FROM files_to_send WHERE id = ?`, [id])
  if (waiting) await ctx.remove(files_to_send, id)
  return waiting
}

export async function resumeUpload(ctx: WriteContext, waiting: WaitingFile): Promise<void> {
  await ctx.insert(files_to_send, {
    ...waiting,
    display_inline: waiting.display_inline === 1,
    waits_for_reference: waiting.waits_for_reference === 1,
    findings: waiting.findings && JSON.parse(waiting.findings),
  })
}
