import { afterEach, beforeEach, expect, test } from 'vitest'
import { convertToNote } from '../../writes/checklists/convertToNote'
import { deleteTask } from '../../writes/tasks/deleteTask'
import { addSubtask } from '../../writes/tasks/subtasks'
import { completeTask, reopenTask } from '../../writes/tasks/taskActions'
import { setTaskRepeat } from '../../writes/tasks/taskDays'
import { openTestTasks, type TestTasks } from '../../writes/tasks/testTasks'
import { readOnce } from '../makeRead'
import { nextTaskDayRead } from './nextTaskDay'
import { convertedIntoRead, taskPageRead } from './taskPage'
import { doneTaskCountRead, doneTasksRead, subtasksRead } from './taskReads'

let tasks: TestTasks
beforeEach(async () => {
  tasks = await openTestTasks()
})
afterEach(() => tasks.db.close())

test('a subtask’s page names its parent task, and a deleted task has no page', async () => {
  const { db, write, milk, list, note } = tasks
  await write(completeTask, milk)
  const [line] = await readOnce(db, taskPageRead(milk))
  expect(line).toMatchObject({
    noteId: note,
    parentName: 'Shopping',
    parentOpen: 1,
    fendleId: null,
  })
  expect(line?.noteText).toContain('- [x] Milk')
  await write(deleteTask, list)
  expect(await readOnce(db, taskPageRead(list))).toEqual([])
})

test('a task knows the note that was made from it', async () => {
  const { db, write, list, milk } = tasks
  await write(completeTask, milk)
  const noteId = await write(convertToNote, list)
  expect(await readOnce(db, subtasksRead([list]))).toEqual([])
  const [newNote] = await readOnce(db, convertedIntoRead(list))
  expect(newNote).toMatchObject({ noteId, title: 'Shopping', done: 1, total: 2 })
  await write(addSubtask, { taskId: list, name: 'Eggs' })
  expect((await readOnce(db, subtasksRead([list]))).map(({ text }) => text)).toEqual(['Eggs'])
})

test('a task that became a note is listed only once among the done tasks', async () => {
  const { db, write, list } = tasks
  await write(convertToNote, list)
  await write(completeTask, list)
  const done = await readOnce(db, doneTasksRead(10))
  expect(done.map(({ id }) => id)).toEqual([list])
  expect(await readOnce(db, doneTaskCountRead(null))).toEqual([{ n: 1 }])
})

test('finds when a ticked repeating task is due again, until it is reopened', async () => {
  const { db, write, list } = tasks
  await write(setTaskRepeat, { taskId: list, rule: 'FREQ=WEEKLY', zone: 'UTC' })
  const changed = await write(completeTask, list)
  const next = nextTaskDayRead(changed.map(({ id }) => id))
  expect(await readOnce(db, next)).toMatchObject([{ dueOn: '2026-03-08' }])
  await write(reopenTask, list)
  expect(await readOnce(db, next)).toEqual([])
})
