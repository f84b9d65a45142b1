import type { ThingId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { quoteIdent, Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { readTaskOrigin, type TaskOrigin } from '@fendles/core/tasks/taskOrigin'
import type { StateOfTask } from '@fendles/core/tasks/tickPlan'
import type { LibraryReader } from '../../database/port'
import { JSON_LIST_SQL } from '../../reads/makeRead'
import { isTaskDeletedHereSql } from '../../schema/deletedHere'
import { TaskRuleError } from './taskRuleError'

export type TaskRecord = StoredRow<typeof things>

const LIVE_TASKS_SQL = Sql`SELECT * FROM ${quoteIdent(things.name)} WHERE kind = 'task' AND deleted_at IS NULL`

export function findLiveTask(tx: LibraryReader, id: string): Promise<TaskRecord | null> {
  return tx.get<TaskRecord>(Sql`${LIVE_TASKS_SQL} AND id = ?`, [id])
}

/** Reads many tasks in one query. Leaves out those that are gone. */
export async function findLiveTasks(
  tx: LibraryReader,
  ids: readonly ThingId[],
): Promise<Map<ThingId, TaskRecord>> {
  const tasks = await tx.getAll<TaskRecord>(Sql`${LIVE_TASKS_SQL} AND id IN ${JSON_LIST_SQL}`, [
    JSON.stringify(ids),
  ])
  return new Map(tasks.map((task) => [task.id, task]))
}

export async function liveTask(tx: LibraryReader, id: string): Promise<TaskRecord> {
  return requireTask(await findLiveTask(tx, id))
}

export function requireTask(task: TaskRecord | null | undefined): TaskRecord {
  if (task) return task
  throw new TaskRuleError('This task is no longer here.')
}

/** Where a task was deleted. Null if it wasn't. */
export async function findDeletion(
  tx: LibraryReader,
  id: ThingId,
): Promise<'here' | 'elsewhere' | null> {
  const deleted = await tx.get<{ isHere: number }>(
    Sql`SELECT ${isTaskDeletedHereSql(Sql`task`)} AS isHere
    FROM entities task WHERE id = ? AND kind = 'task' AND deleted_at IS NOT NULL`,
    [id],
  )
  return deleted && (deleted.isHere ? 'here' : 'elsewhere')
}

export function liveSubtasks(tx: LibraryReader, taskId: ThingId): Promise<TaskRecord[]> {
  const order = Sql`sort_key IS NULL, sort_key, created_at, id`
  return tx.getAll<TaskRecord>(Sql`${LIVE_TASKS_SQL} AND parent_entity_id = ? ORDER BY ${order}`, [
    taskId,
  ])
}

export function originOf({ origin }: Pick<TaskRecord, 'origin'>): TaskOrigin | null {
  return readTaskOrigin(origin)
}

export function stateOfTask(task: TaskRecord): StateOfTask {
  return {
    id: task.id,
    state: task.state === null ? null : task.state === 'done' ? 'done' : 'open',
    stateAt: task.state_at,
    stateChangeId: task.state_change_id,
    origin: originOf(task),
    parentTaskId: task.parent_entity_id,
  }
}
