import { quoteText, Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../../database/port'
import { OPS_TABLE } from '../../schema/syncStatements'
import { withdrawOps } from '../withdrawOps'
import { forgetHolds } from './editHolds'

// Somebody types a line in many pauses. Of the names and links that it had meanwhile, the server
// needs none.

type QueuedOp = { opId: string; payload: string }

/** Takes back renames that weren't sent yet. Gives the name that the server still has, if any was. */
export async function takeBackRenames(
  tx: LibraryTransaction,
  taskId: string,
): Promise<string | undefined> {
  const queued = await queuedUpserts(tx, 'entity', taskId)
  const renames = queued.flatMap(({ opId, payload }) => {
    const { name, replacesName, ...others } = JSON.parse(payload)
    return name !== undefined && Object.keys(others).length === 0 ? [{ opId, replacesName }] : []
  })
  await takeBack(tx, renames)
  return renames[0]?.replacesName
}

export async function takeBackLinks(
  tx: LibraryTransaction,
  noteId: string,
  taskId: string,
): Promise<void> {
  const links = await queuedUpserts(tx, 'item_entity', noteId)
  const ofTask = links.filter(({ payload }) => JSON.parse(payload).entityId === taskId)
  await takeBack(tx, ofTask)
}

function queuedUpserts(tx: LibraryTransaction, entity: string, entityId: string) {
  return tx.getAll<QueuedOp>(
    Sql`SELECT data ->> '$.id' AS opId, data ->> '$.data.payload' AS payload FROM ps_crud
    WHERE data ->> '$.type' = ${quoteText(OPS_TABLE)} AND data ->> '$.data.op' = 'upsert'
      AND data ->> '$.data.entity' = ? AND data ->> '$.data.entity_id' = ? ORDER BY id`,
    [entity, entityId],
  )
}

async function takeBack(tx: LibraryTransaction, ops: readonly { opId: string }[]): Promise<void> {
  await withdrawOps(
    tx,
    ops.map(({ opId }) => opId),
  )
  await forgetHolds(tx, ops)
}
