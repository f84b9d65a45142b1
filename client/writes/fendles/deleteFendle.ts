import { planFendleDelete } from '@fendles/core/fendles/fendleDelete'
import type { FendleId, NoteId, ThingId } from '@fendles/core/ids/recordId'
import type { AssignedBy } from '@fendles/core/schema/assignedBy'
import { fendles } from '@fendles/core/schema/fendleTables'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { at } from '@fendles/core/values/at'
import { groupBy } from '@fendles/core/values/groupBy'
import { fendle_delete_receipts } from '../../schema/deviceTables'
import { saveFiling } from '../notes/noteFilings'
import type { WriteContext } from '../runWrite'
import { FendleRuleError } from './fendleRuleError'
import { liveFendle, liveFendlesUnder, liveInboxId } from './liveFendles'

type Filing = {
  noteId: NoteId
  fendleId: FendleId
  deletedAt: string | null
  assignedBy: AssignedBy
}

/**
 * Deletes a fendle but not its contents: nested fendles move up a level, and notes that aren't on any other
 * fendle go to the Inbox. `restoreDeletedFendle` undoes this.
 */
export async function deleteFendle(ctx: WriteContext, fendleId: FendleId): Promise<void> {
  const { tx, now } = ctx
  const fendle = await liveFendle(tx, fendleId)
  const filings = await tx.getAll<Filing>(
    Sql`SELECT item_id AS noteId, category_id AS fendleId, deleted_at AS deletedAt,
      iif(assigned_by = 'llm', 'llm', 'user') AS assignedBy
    FROM item_categories WHERE item_id IN (
      SELECT item_id FROM item_categories WHERE category_id = ? AND deleted_at IS NULL)
    ORDER BY item_id`,
    [fendleId],
  )
  const notes = [...groupBy(filings, ({ noteId }) => noteId)].map(([noteId, filingsOfNote]) => {
    const filing = filingsOfNote.find((one) => one.fendleId === fendleId)
    return { noteId, assignedBy: filing?.assignedBy ?? 'user', links: filingsOfNote }
  })
  const things = await tx.getAll<{ thingId: ThingId; assignedBy: AssignedBy }>(
    Sql`SELECT entity_id AS thingId, iif(assigned_by = 'llm', 'llm', 'user') AS assignedBy
    FROM entity_categories WHERE category_id = ? AND deleted_at IS NULL ORDER BY entity_id`,
    [fendleId],
  )
  const result = planFendleDelete({
    fendle,
    children: await liveFendlesUnder(tx, fendleId),
    siblings: fendle ? await liveFendlesUnder(tx, fendle.parentId) : [],
    notes,
    things,
    inboxId: await liveInboxId(tx),
  })
  if (!result.ok) throw new FendleRuleError(result.problem)

  const { plan } = result
  const changed = { client_updated_at: now, updated_at: now }
  for (const id of plan.reparentedChildIds) {
    await ctx.update(fendles, id, { parent_id: plan.reparentedTo, ...changed })
  }
  for (const { id, name } of plan.renamedChildren) await ctx.update(fendles, id, { name })
  for (const table of ['item_categories', 'entity_categories']) {
    const takeOff = Sql`UPDATE ${quoteIdent(table)} SET deleted_at = ?1, updated_at = ?1
      WHERE category_id = ?2 AND deleted_at IS NULL`
    await tx.execute(takeOff, [now, fendleId])
  }
  for (const noteId of plan.movedToInboxNoteIds) {
    if (plan.inboxId) await saveFiling(ctx, noteId, plan.inboxId)
  }
  await ctx.update(fendles, fendleId, { deleted_at: now, ...changed })

  const opIds: string[] = []
  for (const op of plan.ops) opIds.push((await ctx.queue(op)).opId)
  await ctx.insert(fendle_delete_receipts, {
    op_id: at(opIds, opIds.length - 1),
    first_op_id: at(opIds, 0),
    category_id: fendleId,
    restore: plan.restore,
    created_at: now,
  })
}
