import { notes } from '@fendles/core/schema/notes'
import { readTaskLines } from '../../tasks/taskLines'
import { tickText } from '../../tasks/tickText'
import type { WriteContext } from '../runWrite'
import { type InnerOp, innerStamp } from './queueTaskAction'
import type { TickedNote } from './taskStateChange'

/**
 * Ticks the boxes of these tasks in the texts of their notes, as the tasks are now. The documents of
 * the notes get the ticks only from the server: written by two devices, one tick would become two.
 */
export async function syncChecklistBoxes(
  ctx: WriteContext,
  taskIds: readonly string[],
): Promise<{ notes: TickedNote[]; operations: InnerOp[] }> {
  const ticked: TickedNote[] = []
  const operations: InnerOp[] = []
  for (const [id, lines] of await readTaskLines(ctx.tx, taskIds)) {
    const note = await ctx.tx.get<{ content: string }>(
      'SELECT content FROM items WHERE id = ? AND deleted_at IS NULL',
      [id],
    )
    if (!note) continue
    const content = await tickText(ctx.tx, { noteId: id, text: note.content }, lines)
    if (content === note.content) continue
    await ctx.update(notes, id, { content, client_updated_at: ctx.now, updated_at: ctx.now })
    const payload = { contentBase: note.content, content }
    operations.push({ ...innerStamp(ctx), entity: 'item', entityId: id, payload })
    ticked.push({ id, after: content })
  }
  return { notes: ticked, operations }
}
