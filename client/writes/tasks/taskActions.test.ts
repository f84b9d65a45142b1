import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { addSubtask } from './subtasks'
import { completeTask, reopenTask, resetChecklistTask, undoTaskStateChanges } from './taskActions'
import { TaskRuleError } from './taskRuleError'
import { openTestTasks, TEXT, type TestTasks } from './testTasks'

let library: TestTasks

beforeEach(async () => {
  library = await openTestTasks()
})
afterEach(() => library.db.close())

const MILK_DONE = TEXT.replace('[ ] Milk', '[x] Milk')
const ALL_DONE = TEXT.replaceAll('[ ]', '[x]')

test('ticking the last open subtask also ticks its parent and the checkbox in the note, and can be undone', async () => {
  const { write, milk, bread, list, note, states, text, queued } = library
  await write(completeTask, milk)
  expect(await text()).toBe(MILK_DONE)
  const changes = await write(completeTask, bread)
  expect(await states()).toEqual(['Shopping done', 'Milk done', 'Bread done'])
  expect(await text()).toBe(ALL_DONE)

  const [, action] = await queued()
  expect(action).toMatchObject({ entity: 'task_action', id: bread })
  expect(action?.payload.operations).toMatchObject([
    { entityId: bread, payload: { origin: 'person', expectedFields: { stateChangeId: null } } },
    { entityId: list, payload: { state: 'done' } },
    { entityId: note, payload: { contentBase: MILK_DONE, content: ALL_DONE } },
  ])
  expect(action?.payload.operations[1].payload).not.toHaveProperty('origin')

  await write(undoTaskStateChanges, changes)
  expect(await states()).toEqual(['Shopping open', 'Milk done', 'Bread open'])
  expect(await text()).toBe(MILK_DONE)
  await expect(write(undoTaskStateChanges, changes)).rejects.toThrow(TaskRuleError)
})

test('ticks and resets a list as a whole', async () => {
  const { write, list, milk, states, text, queued } = library
  expect(await write(resetChecklistTask, list)).toEqual([])
  expect(await queued()).toEqual([])
  await write(completeTask, list)
  expect(await text()).toBe(ALL_DONE)
  await write(reopenTask, milk)
  expect(await states()).toEqual(['Shopping open', 'Milk open', 'Bread done'])
  expect(await write(resetChecklistTask, list)).toHaveLength(1)
  expect(await text()).toBe(TEXT)
  await expect(write(resetChecklistTask, milk)).rejects.toThrow('A subtask has no subtasks')
})

test('undo reverts a single tick, even if the text has changed since', async () => {
  const { write, milk, bread, db, states, text } = library
  const changes = await write(completeTask, milk)
  await write(completeTask, bread)
  await db.execute(Sql`UPDATE items SET content = content || '!'`)
  await write(undoTaskStateChanges, changes)
  expect(await states()).toEqual(['Shopping open', 'Milk open', 'Bread done'])
  expect(await text()).toBe('Shopping\n- [ ] Milk\n- [x] Bread!')
})

test('undo skips lines that somebody else has changed since', async () => {
  const { write, list, milk, states } = library
  const changes = await write(completeTask, list)
  await write(reopenTask, milk)
  await write(undoTaskStateChanges, changes)
  expect(await states()).toEqual(['Shopping open', 'Milk open', 'Bread open'])
})

test('undoing the tick of a subtask that was added to a finished task leaves the task finished', async () => {
  const { write, list, states } = library
  await write(completeTask, list)
  const eggs = await write(addSubtask, { taskId: list, name: 'Eggs' })
  const changes = await write(completeTask, eggs)
  await write(undoTaskStateChanges, changes)
  expect(await states()).toEqual(expect.arrayContaining(['Shopping done', 'Eggs open']))
})

test('repeating an action with the same id changes nothing', async () => {
  const { write, milk, bread, db, queued } = library
  const actionId = newId()
  const changes = await write(completeTask, milk, actionId)
  expect(await write(completeTask, milk, actionId)).toEqual(changes)
  expect(await queued()).toHaveLength(1)
  await expect(write(completeTask, bread, actionId)).rejects.toThrow('a different change')
  await db.execute(Sql`INSERT INTO refused_writes (op_id, entity) VALUES (?, 'task_action')`, [
    actionId,
  ])
  await expect(write(completeTask, milk, actionId)).rejects.toThrow('was not saved')
})
