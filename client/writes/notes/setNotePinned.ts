import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import { FendleRuleError } from '../fendles/fendleRuleError'
import type { WriteContext } from '../runWrite'

export async function setNotePinned(
  ctx: WriteContext,
  { noteId, isPinned }: { noteId: NoteId; isPinned: boolean },
): Promise<void> {
  const isLive = Sql`SELECT 1 FROM items WHERE id = ? AND deleted_at IS NULL`
  if (!(await ctx.tx.get(isLive, [noteId]))) {
    throw new FendleRuleError('That note is no longer available.')
  }
  const pinnedAt = isPinned ? ctx.now : null
  await ctx.update(notes, noteId, { pinned_at: pinnedAt, updated_at: ctx.now })
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload: { pinnedAt } })
}
