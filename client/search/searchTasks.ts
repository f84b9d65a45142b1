import type { ThingId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { matchesIn } from '@fendles/core/search/evidence'
import type { SearchQuestion } from '@fendles/core/search/searchQuestion'
import { chosenNoteIdSql, OPEN_LIST_ROW_SQL } from '@fendles/core/tasks/taskConditions'
import { type TaskReadRow, taskRowFromRead } from '@fendles/core/tasks/taskRow'
import type { LibraryReader } from '../database/port'
import { JSON_LIST_SQL } from '../reads/makeRead'
import { DONE_LIST_ROW_SQL, SELECT_TASKS_SQL } from '../reads/tasks/taskReads'
import { noteCriteriaSql } from './noteFilters'
import type { HitList, LibrarySearch, TaskHit } from './searchAnswer'
import { nameContainsSql } from './thingFilters'

type FoundTask = { id: ThingId; total: number }

/** Finds open tasks, sorted by due date, followed by the most recently done tasks. */
export async function searchTasks(
  db: LibraryReader,
  question: SearchQuestion,
  { query, limit, shownTasks, signal }: LibrarySearch,
): Promise<HitList<TaskHit>> {
  const nameContains = nameContainsSql(query)
  // `hasTask` is a filter for notes, so it doesn't apply to tasks.
  const criteria = noteCriteriaSql({ ...question, hasTask: undefined })
  const isOnWantedNote =
    criteria.sql === ''
      ? Sql`1`
      : Sql`${chosenNoteIdSql(Sql`entities`)} IN (SELECT i.id FROM items i WHERE ${criteria.sql})`
  const isFound = Sql`${nameContains.sql} AND ${isOnWantedNote}`
  const params = [...nameContains.params, ...criteria.params, limit]

  const findOpen = (): Promise<FoundTask[]> =>
    db.getAll(
      Sql`SELECT id, count(*) OVER () AS total
      FROM (${SELECT_TASKS_SQL} WHERE ${isFound} AND ${OPEN_LIST_ROW_SQL})
      ORDER BY dueOn IS NULL, dueOn, dueTime, createdAt, id LIMIT ?`,
      params,
    )
  // Deleting a note also deletes its tasks, so this needn't check that the note exists. With many done tasks, that
  // check would take most of the time.
  const findDone = (): Promise<FoundTask[]> =>
    db.getAll(
      // SQLite would pick the index of done tasks, and looking up each of them takes longer than reading the table.
      Sql`SELECT id, count(*) OVER () AS total FROM entities NOT INDEXED
      WHERE ${isFound} AND ${DONE_LIST_ROW_SQL}
      ORDER BY coalesce(state_at, updated_at) DESC, id LIMIT ?`,
      params,
    )

  const { taskStatus } = question
  const [open, done] = await Promise.all([
    taskStatus === 'done' ? [] : findOpen(),
    taskStatus === 'open' ? [] : findDone(),
  ])
  const first = [...open, ...done].slice(0, limit).map(({ id }) => id)
  const ids = [...new Set([...first, ...shownTasks])]
  signal?.throwIfAborted()
  const rows = await db.getAll<TaskReadRow>(
    // With the "+", SQLite looks up the ids. Otherwise it would check every task.
    Sql`${SELECT_TASKS_SQL} WHERE entities.id IN ${JSON_LIST_SQL}
      AND +(${nameContains.sql} AND (${OPEN_LIST_ROW_SQL} OR ${DONE_LIST_ROW_SQL}))`,
    [JSON.stringify(ids), ...nameContains.params],
  )
  const byId = new Map(rows.map((row) => [row.id, taskRowFromRead(row)]))
  return {
    rows: ids.flatMap((id) => {
      const task = byId.get(id)
      return task ? { task, nameHighlights: matchesIn(task.text, query.terms) } : []
    }),
    total: (open[0]?.total ?? 0) + (done[0]?.total ?? 0),
  }
}
