import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { wasDoneWith } from '@fendles/core/tasks/tickPlan'
import { prepared } from '../storage/prepared'
import { type TaskContext, updateNextTask } from './repeatTasks'
import { type Thing, thingOf } from './thingOf'

// CROSS JOIN keeps the order of the tables. Otherwise SQLite would search all list items for each ticked one.
const FINISHED_LISTS_SQL = Sql`
  WITH ticked (list) AS MATERIALIZED (
    SELECT DISTINCT parent_entity_id FROM entities
    WHERE account = ?1 AND state = 'done' AND id IN (SELECT value FROM json_each(?2)))
  SELECT list.id, max(line.state_at) AS finishedAt
  FROM ticked CROSS JOIN entities AS list ON list.account = ?1 AND list.id = ticked.list
  CROSS JOIN entities AS line
    ON line.account = ?1 AND line.parent_entity_id = list.id AND line.deleted_at IS NULL
  WHERE list.deleted_at IS NULL AND list.state IS NOT 'done'
  GROUP BY list.id HAVING sum(line.state IS NOT 'done') = 0`

/** Marks a list as done if all its items are, even if they were ticked on different devices. */
export function finishListsOf(context: TaskContext, lineIds: readonly ThingId[]): void {
  const { rows, now } = context
  const lists = prepared(rows.db, FINISHED_LISTS_SQL).all(rows.account, JSON.stringify(lineIds))
  for (const { id, finishedAt } of lists as { id: ThingId; finishedAt: string | null }[]) {
    changeList(context, thingOf(rows, id), { state: 'done', state_at: finishedAt ?? now })
  }
}

/**
 * Reopens lists that somebody has just completed without knowing all of their items, because another device had added
 * one. No list of open tasks would show that item.
 */
export function reopenUnfinishedLists(context: TaskContext, listIds: readonly ThingId[]): void {
  const { rows } = context
  for (const list of rows.findAll(things, listIds)) {
    const isDone = list.state === 'done' && list.parent_entity_id === null
    if (isDone && rows.idsWhere(things, OPEN_LINES_SQL, list.id).length > 0) {
      changeList(context, list, { state: 'open', state_at: null })
    }
  }
}

/** Reopens the list of an added or unticked item, unless the item was ticked after the list. */
export function reopenListOf(context: TaskContext, line: Thing): void {
  const { rows } = context
  const list = line.parent_entity_id === null ? undefined : rows.find(things, line.parent_entity_id)
  if (list?.state !== 'done' || !wasDoneWith(line.state_at, list.state_at)) return
  changeList(context, list, { state: 'open', state_at: null })
}

/**
 * Also changes the task that the list was made from, because people see both as one. That task
 * isn't marked as done while it has open items of its own.
 */
function changeList(
  context: TaskContext,
  list: Thing,
  next: { state: 'open' | 'done'; state_at: string | null },
): void {
  const { rows, now } = context
  rows.update(things, list.id, { ...next, updated_at: now })
  updateNextTask(context, list)
  const original = list.converted_from_id && rows.find(things, list.converted_from_id)
  if (!original || original.deleted_at !== null) return
  if ((original.state === 'done') === (next.state === 'done')) return
  if (next.state === 'done' && rows.idsWhere(things, OPEN_LINES_SQL, original.id).length > 0) return
  changeList(context, original, next)
}

const OPEN_LINES_SQL = Sql`"parent_entity_id" = ? AND "deleted_at" IS NULL AND "state" IS NOT 'done'`
