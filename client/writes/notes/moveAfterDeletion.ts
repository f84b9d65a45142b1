import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { payloadFieldSql } from '../../schema/refusedNote'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'

/**
 * Queues the unsent moves of deleted notes again, behind their deletion. `updateQueuedMoves` doesn't put a note on another
 * fendle if it is deleted later, because people on that fendle would see it for a moment. Once it is deleted, nobody sees
 * it there, but it returns to that fendle when it is restored. `noteIds` is a JSON list.
 */
export async function moveAfterDeletion(ctx: WriteContext, noteIds: string): Promise<void> {
  const field = (name: string) => payloadFieldSql(Sql`queued`, name)
  const moved = await ctx.tx.getAll<{
    noteId: NoteId
    movedAt: string
    before: string
    after: string
  }>(
    // Because of `min`, the time and the old fendles are those of the first move.
    Sql`SELECT entity_id AS noteId, min(op_id), client_updated_at AS movedAt,
      ifnull(${field('oldValue')}, '[]') AS before,
      (SELECT json_group_array(category_id) FROM item_categories
        WHERE item_id = entity_id AND deleted_at IS NULL) AS after
    FROM ${MAIN_OPS_SQL} queued
    WHERE entity_id IN ${JSON_LIST_SQL} AND ((entity = 'item_category' AND op = 'upsert')
      OR (entity = 'correction' AND ${field('field')} = 'categories'))
    GROUP BY entity_id`,
    [noteIds],
  )
  // With the time of the move, a later decision on another device to hide a note still wins.
  for (const [clientUpdatedAt, notes] of groupBy(moved, ({ movedAt }) => movedAt)) {
    const ops = notes.map(({ noteId, before, after }) => {
      const fendles: { oldValue: FendleId[]; newValue: FendleId[] } = {
        oldValue: JSON.parse(before),
        newValue: JSON.parse(after),
      }
      const payload = { itemId: noteId, itemContent: '', field: 'categories', ...fendles } as const
      return { entity: 'correction', entityId: noteId, op: 'upsert', payload } as const
    })
    await ctx.queueMany(ops, { clientUpdatedAt })
  }
}
