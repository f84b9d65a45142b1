import {
  fendleRestoreConflict,
  RESTORE_CONFLICT_WORDING,
} from '@fendles/core/fendles/fendleRestoreConflict'
import type { RuleFendle } from '@fendles/core/fendles/fendleRules'
import { nameBeforeMove } from '@fendles/core/fendles/nameAfterMove'
import type { FendleId } from '@fendles/core/ids/recordId'
import { fendles } from '@fendles/core/schema/fendleTables'
import { Sql } from '@fendles/core/schema/sql'
import { NO_CONTENTS, type RestoreFendleBody } from '@fendles/core/wire/restoreFendle'
import type { LibraryReader } from '../../database/port'
import { readFendleDelete } from '../../reads/fendles/fendleDeletes'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import type { WriteContext } from '../runWrite'
import { markRowsForServerCopy } from '../serverCopies'
import { withdrawOps } from '../withdrawOps'
import type { WritableLibrary } from '../writableLibrary'
import { refuseIf } from './fendleRuleError'
import { depthAfterMove, liveFendlesUnder } from './liveFendles'

const STILL_SENDING =
  'Couldn’t put it back yet. Deleting it is still reaching the server — try again in a moment.'

/** Rejects with a message for the person. */
export type RestoreOnServer = (fendleId: FendleId, body: RestoreFendleBody) => Promise<void>

/**
 * Restores a deleted fendle with its contents. Doesn't need the server if the deletion hasn't been sent yet. If a
 * fendle was deleted on another device, the server still knows its notes, but not which fendles were inside it.
 */
export async function restoreDeletedFendle(
  client: Pick<WritableLibrary, 'db' | 'write'> & { send(opIds: string[]): Promise<void> },
  fendleId: FendleId,
  restoreOnServer: RestoreOnServer,
): Promise<void> {
  const deletion = await readFendleDelete(client.db, fendleId)
  if (!deletion) return restoreOnServer(fendleId, NO_CONTENTS)
  if (await client.write(withdrawFendleDelete, fendleId)) return

  const { opId, restore } = deletion
  await client.send([opId])
  // If the deletion is still queued, it would reach the server after the restore and win.
  if (await isQueued(client.db, opId)) throw new Error(STILL_SENDING)
  await restoreOnServer(fendleId, restore)
  await client.write(restoreLocally, fendleId, restore)
}

async function restoreLocally(ctx: WriteContext, fendleId: FendleId, restore: RestoreFendleBody) {
  await restoreRows(ctx, fendleId, restore)
  // Makes the sync engine ignore older downloads, in which the fendle is deleted, until the server's new copy arrives.
  await markRowsForServerCopy(ctx.tx, [{ table: fendles.name, id: fendleId }])
}

/** Returns false if the server may already know about the deletion. */
async function withdrawFendleDelete(ctx: WriteContext, fendleId: FendleId): Promise<boolean> {
  const { tx } = ctx
  const deletion = await readFendleDelete(tx, fendleId)
  if (!deletion || deletion.isSent) return false
  await refuseConflict(tx, fendleId, deletion.restore)
  // The deletion's operations were queued in a single transaction, so there are no others between them.
  const ops = await tx.getAll<{ id: string }>(
    Sql`SELECT op_id AS id FROM ${MAIN_OPS_SQL}
    WHERE entry BETWEEN (SELECT entry FROM ${MAIN_OPS_SQL} WHERE op_id = ?)
      AND (SELECT entry FROM ${MAIN_OPS_SQL} WHERE op_id = ?)`,
    [deletion.firstOpId, deletion.opId],
  )
  await withdrawOps(
    tx,
    ops.map(({ id }) => id),
  )
  await restoreRows(ctx, fendleId, deletion.restore)
  return true
}

async function refuseConflict(
  tx: LibraryReader,
  fendleId: FendleId,
  { childIds }: RestoreFendleBody,
) {
  const stored = (condition: Sql, id: string | null) =>
    tx.getAll<RuleFendle & { deletedAt: string | null }>(
      Sql`SELECT id, parent_id AS parentId, name, deleted_at AS deletedAt
      FROM categories WHERE id ${condition}`,
      [id],
    )
  const [fendle = null] = await stored(Sql`= ?`, fendleId)
  const [parent = null] = await stored(Sql`= ?`, fendle?.parentId ?? null)
  const children = await stored(Sql`IN ${JSON_LIST_SQL}`, JSON.stringify(childIds))
  const siblings = await liveFendlesUnder(tx, fendle?.parentId ?? null)
  const levels = 1 + (await depthAfterMove(tx, fendle?.parentId ?? null, childIds))
  const conflict = fendleRestoreConflict({ fendle, parent, children, siblings, levels })
  refuseIf(conflict && RESTORE_CONFLICT_WORDING[conflict])
}

/**
 * Uses a bulk write, which doesn't mark the rows for upload. The server has already restored the fendle, or never knew
 * that it was deleted.
 */
function restoreRows(ctx: WriteContext, fendleId: FendleId, restore: RestoreFendleBody) {
  const { tx, now } = ctx
  const { memberships, inboxRemovals, entityFiles } = restore
  const times = { client_updated_at: now, updated_at: now }
  return ctx.bulk(async () => {
    await ctx.update(fendles, fendleId, { deleted_at: null, ...times })
    await restoreChildren(ctx, fendleId, restore)

    const noteIds = JSON.stringify(memberships.map(({ itemId }) => itemId))
    const thingIds = JSON.stringify(entityFiles.map(({ entityId }) => entityId))
    const putOn = Sql`SET deleted_at = NULL, updated_at = ? WHERE category_id = ?`
    await tx.execute(Sql`UPDATE item_categories ${putOn} AND item_id IN ${JSON_LIST_SQL}`, [
      now,
      fendleId,
      noteIds,
    ])
    // If a thing was deleted in the meantime, its filing gets the same deletion time, so that
    // restoring the thing restores both. An event can only be on one fendle: if it was moved to
    // another fendle in the meantime, it stays there.
    await tx.execute(
      Sql`UPDATE entity_categories SET updated_at = ?1,
        deleted_at = (SELECT e.deleted_at FROM entities e WHERE e.id = entity_id)
      WHERE category_id = ?2 AND entity_id IN (SELECT value FROM json_each(?3)) AND NOT EXISTS (
        SELECT 1 FROM entities e JOIN entity_categories other ON other.entity_id = e.id
        WHERE e.id = entity_categories.entity_id AND e.kind = 'event' AND other.category_id != ?2
          AND other.deleted_at IS e.deleted_at)`,
      [now, fendleId, thingIds],
    )
    await tx.execute(
      Sql`UPDATE item_categories SET deleted_at = ?1, updated_at = ?1
      WHERE deleted_at IS NULL AND category_id = ?2 AND item_id IN (SELECT value FROM json_each(?3))`,
      [
        now,
        inboxRemovals[0]?.inboxId ?? null,
        JSON.stringify(inboxRemovals.map(({ itemId }) => itemId)),
      ],
    )
    await tx.execute(Sql`DELETE FROM fendle_delete_receipts WHERE category_id = ?`, [fendleId])
  })
}

async function restoreChildren(
  ctx: WriteContext,
  fendleId: FendleId,
  { childIds, childNames }: RestoreFendleBody,
): Promise<void> {
  const rows = await ctx.tx.getAll<{ id: FendleId; name: string }>(
    Sql`SELECT id, name FROM categories WHERE id = ? OR id IN ${JSON_LIST_SQL}`,
    [fendleId, JSON.stringify(childIds)],
  )
  const from = rows.find(({ id }) => id === fendleId)?.name ?? ''
  for (const { id, name } of rows) {
    if (id === fendleId) continue
    const was = childNames[id] ?? name
    await ctx.update(fendles, id, {
      parent_id: fendleId,
      name: nameBeforeMove({ name, was, from }),
      client_updated_at: ctx.now,
      updated_at: ctx.now,
    })
  }
}

async function isQueued(db: LibraryReader, opId: string): Promise<boolean> {
  const sql = Sql`SELECT 1 FROM ${MAIN_OPS_SQL} WHERE op_id = ?`
  return (await db.get(sql, [opId])) !== null
}
