import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader, LibraryTransaction } from '../../database/port'
import { TaskRuleError } from './taskRuleError'
import type { TaskStateChange } from './taskStateChange'

export type TickKind = 'complete' | 'reopen'

/** Stored when an action has run, so that repeating it with the same `actionId` changes nothing. */
type TaskActionReceipt = { taskId: ThingId; kind: TickKind; changed: TaskStateChange[] }

const nameOf = (actionId: string) => `task-action:${actionId}`

/** What the action changed when it ran; null if it hasn't run yet. */
export async function readTaskActionReceipt(
  tx: LibraryReader,
  actionId: string,
  { taskId, kind }: Omit<TaskActionReceipt, 'changed'>,
): Promise<TaskStateChange[] | null> {
  const stored = await readLibraryFact(tx, nameOf(actionId))
  if (stored === null) return null
  if (await tx.get(Sql`SELECT 1 FROM refused_writes WHERE op_id = ?`, [actionId])) {
    throw new TaskRuleError('This task change was not saved. Open it again.')
  }
  // Needs no validation, because only this file writes it.
  const receipt: TaskActionReceipt = JSON.parse(stored)
  if (receipt.taskId === taskId && receipt.kind === kind) return receipt.changed
  throw new TaskRuleError('This task action belongs to a different change.')
}

export function writeTaskActionReceipt(
  tx: LibraryTransaction,
  actionId: string,
  receipt: TaskActionReceipt,
): Promise<void> {
  return writeLibraryFact(tx, nameOf(actionId), JSON.stringify(receipt))
}
