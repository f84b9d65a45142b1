import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import type { WriteContext } from '../runWrite'

/**
 * Sends changes to a recording to the server. If the recording was deleted before, the server also
 * restores it, even if `changes` is empty.
 */
export async function sendRecordingChanges(
  ctx: WriteContext,
  id: string,
  changes: { speakerNames?: Record<string, string>; speaker?: string } = {},
): Promise<void> {
  const row = await ctx.tx.get<{ itemId: NoteId; recordedAt: string }>(
    Sql`SELECT item_id AS itemId, recorded_at AS recordedAt FROM recordings WHERE id = ?`,
    [id],
  )
  if (!row) return
  await ctx.queue({
    entity: 'recording',
    entityId: id,
    op: 'upsert',
    payload: { ...row, ...changes },
  })
}
