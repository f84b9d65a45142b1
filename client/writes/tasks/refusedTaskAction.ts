// Nothing uses this yet.

import { Sql } from '@fendles/core/schema/sql'
import {
  type TaskActionPayload,
  taskActionPayloadSchema,
} from '@fendles/core/wire/payloads/taskAction'
import type { LibraryDatabase, LibraryReader } from '../../database/port'

type RefusedTaskAction = { payload: TaskActionPayload; message: string | null }

async function readRefusedTaskAction(
  tx: LibraryReader,
  opId: string,
): Promise<RefusedTaskAction | null> {
  const refusal = await tx.get<{ payload: string; message: string | null }>(
    Sql`SELECT payload, message FROM refused_writes WHERE op_id = ? AND entity = 'task_action'`,
    [opId],
  )
  if (!refusal) return null
  const payload = taskActionPayloadSchema.parse(JSON.parse(refusal.payload))
  return { payload, message: refusal.message }
}

/** Uses a write transaction in order to wait for current writes, one of which may be storing this refusal. */
export function readTaskRefusal(
  db: LibraryDatabase,
  opId: string,
): Promise<RefusedTaskAction | null> {
  return db.writeTransaction((tx) => readRefusedTaskAction(tx, opId))
}
