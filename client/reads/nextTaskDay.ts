import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { nextTaskId } from '@fendles/core/tasks/nextTask'
import { localDayOf, type TaskDay } from '@fendles/core/tasks/taskDay'
import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL } from './makeRead'

/**
 * Ticking a repeating task creates a new task for its next date. Returns the local due date of that new task, if there
 * is one.
 */
export async function readNextTaskDay(
  db: LibraryReader,
  tickedIds: readonly string[],
  zone: string,
): Promise<string | null> {
  const ticked = await db.getAll<{ id: ThingId; due_on: string }>(
    Sql`SELECT id, due_on FROM entities
    WHERE id IN ${JSON_LIST_SQL} AND recurrence IS NOT NULL AND due_on IS NOT NULL`,
    [JSON.stringify(tickedIds)],
  )
  const next = await db.get<TaskDay>(
    Sql`SELECT due_on AS dueOn, due_time AS dueTime, due_zone AS dueZone FROM entities
    WHERE id IN ${JSON_LIST_SQL} AND deleted_at IS NULL`,
    [JSON.stringify(ticked.map(nextTaskId))],
  )
  return next && localDayOf(next, zone).dueOn
}
