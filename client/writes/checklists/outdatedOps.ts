import { Sql } from '@fendles/core/schema/sql'
import type { LibraryTransaction } from '../../database/port'
import { MAIN_OPS_SQL } from '../../schema/uploadQueue'
import { withdrawOps } from '../withdrawOps'
import { forgetHolds } from './editHolds'

// While someone types a line, each pause queues a new name and link for its task. The server doesn't need the outdated
// ones.

type QueuedOp = { opId: string; payload: string }

/** If renames were queued, returns the name that the server still has. */
export async function withdrawRenames(
  tx: LibraryTransaction,
  taskId: string,
): Promise<string | undefined> {
  const queued = await queuedUpserts(tx, 'entity', taskId)
  const renames = queued.flatMap(({ opId, payload }) => {
    const { name, replacesName, ...others } = JSON.parse(payload)
    return name !== undefined && Object.keys(others).length === 0 ? [{ opId, replacesName }] : []
  })
  // A name from the task's page has no `replacesName` and is still sent, because the typed one is merged into it.
  const isFromPage = ({ replacesName }: { replacesName?: string }) => replacesName === undefined
  const typed = renames.slice(renames.findLastIndex(isFromPage) + 1)
  await withdraw(tx, typed)
  return typed[0]?.replacesName
}

export async function withdrawLinks(
  tx: LibraryTransaction,
  noteId: string,
  taskId: string,
): Promise<void> {
  const links = await queuedUpserts(tx, 'item_entity', noteId)
  const ofTask = links.filter(({ payload }) => JSON.parse(payload).entityId === taskId)
  await withdraw(tx, ofTask)
}

function queuedUpserts(tx: LibraryTransaction, entity: string, entityId: string) {
  return tx.getAll<QueuedOp>(
    Sql`SELECT op_id AS opId, payload FROM ${MAIN_OPS_SQL}
    WHERE op = 'upsert' AND entity = ? AND entity_id = ? ORDER BY entry`,
    [entity, entityId],
  )
}

async function withdraw(tx: LibraryTransaction, ops: readonly { opId: string }[]): Promise<void> {
  await withdrawOps(
    tx,
    ops.map(({ opId }) => opId),
  )
  await forgetHolds(tx, ops)
}
