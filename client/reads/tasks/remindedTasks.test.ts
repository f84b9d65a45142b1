import { insertSql } from '@fendles/core/schema/insertSql'
import { NO_TASK_DAY } from '@fendles/core/tasks/taskDay'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { readOnce } from '../makeRead'
import { remindedTasksRead } from './remindedTasks'

let db: TestLibrary
beforeAll(async () => {
  db = await openTestLibrary()
})
afterAll(() => db.close())

type Values = Record<string, string | null>

async function add(table: string, values: Values): Promise<void> {
  const time = '2026-10-01T10:00:00Z'
  const row = { created_at: time, updated_at: time, ...values }
  await db.execute(insertSql(table, Object.keys(row)), Object.values(row))
}

async function addTask(id: string, values: Values = {}, note: Values = {}): Promise<void> {
  const fields = { user_id: 'me', content: id, source: 'text', client_updated_at: '2026' }
  await add('items', { id: `${id} note`, ...fields, ...note })
  await addLine(id, values)
  const link = { item_id: `${id} note`, entity_id: id, created_by: 'user' }
  await add('item_entities', { id: `${id} link`, ...link })
}

function addLine(id: string, values: Values): Promise<void> {
  const task = { kind: 'task', name: id, normalized_name: id, due_on: '2026-10-10' }
  return add('entities', { id, ...task, ...values })
}

test('lists open tasks with a due date; a subtask without a reminder setting uses its parent’s', async () => {
  await addTask('trip', { remind: 'morning_of' })
  await addLine('pack', { parent_entity_id: 'trip' })
  await addLine('tickets', { parent_entity_id: 'trip', remind: 'off' })
  await addTask('someday', { due_on: null })
  await addTask('done', { state: 'done' })
  await addTask('deleted', { deleted_at: '2026-10-02T10:00:00Z' })
  await addLine('line of deleted', { parent_entity_id: 'deleted' })
  await addTask('archived', {}, { status: 'archived' })
  // Hidden from lists until the person changes it.
  await addTask('imported', { origin: 'imported' })

  const rows = await readOnce(db, remindedTasksRead())
  const day = { ...NO_TASK_DAY, dueOn: '2026-10-10' }
  const inTrip = { noteId: 'trip note', ...day }
  expect(rows.toSorted((a, b) => (a.taskId < b.taskId ? -1 : 1))).toEqual([
    { taskId: 'pack', name: 'pack', remind: 'morning_of', ...inTrip },
    { taskId: 'tickets', name: 'tickets', remind: 'off', ...inTrip },
    { taskId: 'trip', name: 'trip', remind: 'morning_of', ...inTrip },
  ])
})
