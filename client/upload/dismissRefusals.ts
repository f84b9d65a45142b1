import { Sql } from '@fendles/core/schema/sql'
import { isRefusedNoteSql } from '../schema/refusedNote'
import type { WriteContext } from '../writes/runWrite'
import { SNAPSHOT_PREFIX } from '../writes/tasks/taskActionSnapshot'

/**
 * Forgets refused changes that the person has dismissed. Keeps the changes of a note that the
 * server refused to create, because without them, sync would delete the note from this device.
 */
export async function dismissRefusals(ctx: WriteContext, opIds: readonly string[]): Promise<void> {
  const chosen = JSON.stringify(opIds)
  const dismissed = Sql`SELECT op_id FROM refused_writes
    WHERE op_id IN (SELECT value FROM json_each(?1))
      AND NOT ${isRefusedNoteSql(Sql`refused_writes.entity_id`)}`
  // What refused task actions had changed. It was only needed to undo them.
  await ctx.tx.execute(
    Sql`DELETE FROM client_state WHERE name IN (SELECT ?2 || op_id FROM (${dismissed}))`,
    [chosen, SNAPSHOT_PREFIX],
  )
  // The notes' pages no longer offer to try again, because that needs the refused changes.
  await ctx.tx.execute(
    Sql`UPDATE note_fendle_moves SET seen_at = ?2 WHERE op_id IN (${dismissed})`,
    [chosen, ctx.now],
  )
  await ctx.tx.execute(Sql`DELETE FROM refused_writes WHERE op_id IN (${dismissed})`, [chosen])
}
