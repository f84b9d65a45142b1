import { Sql } from '@fendles/core/schema/sql'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { deleteTask, restoreTask } from './deleteTask'
import { addSubtask, makeOwnTask, undoMakeOwnTask } from './subtasks'
import { openTestTasks, type TestTasks } from './testTasks'

let library: TestTasks

beforeEach(async () => {
  library = await openTestTasks()
})
afterEach(() => library.db.close())

const liveLinks = () =>
  library.db.getAll(Sql`SELECT entity_id FROM item_entities WHERE deleted_at IS NULL`)

test('restores a deleted task with its subtasks and its positions in notes', async () => {
  const { write, list, milk, bread, states, queued } = library
  const eggs = await write(addSubtask, { taskId: list, name: '- [ ] Eggs' })
  const before = await states()
  expect(before).toContain('Eggs open')
  const deletion = await write(deleteTask, list)
  expect(await states()).toEqual([])
  expect(await liveLinks()).toEqual([])
  const deletes = (await queued()).filter(
    ({ entity, op }) => entity === 'entity' && op === 'delete',
  )
  expect(deletes.map(({ id }) => id)).toEqual([milk, bread, eggs, list])

  expect(await write(restoreTask, deletion)).toBe(4)
  expect(await states()).toEqual(before)
  expect(await liveLinks()).toHaveLength(3)
})

test('doesn’t restore tasks whose notes no longer exist', async () => {
  const { write, list, db, states } = library
  await write(addSubtask, { taskId: list, name: 'Eggs' })
  const deletion = await write(deleteTask, list)
  await db.execute(Sql`UPDATE items SET deleted_at = '2026'`)
  expect(await write(restoreTask, deletion)).toBe(0)
  expect(await states()).toEqual([])
})

test('turns a subtask into a task of its own, and back', async () => {
  const { write, list, task } = library
  const eggs = await write(addSubtask, { taskId: list, name: 'Eggs' })
  const before = await task(eggs)
  const made = await write(makeOwnTask, eggs)
  expect(await task(eggs)).toMatchObject({ parent_entity_id: null })
  expect(await liveLinks()).toContainEqual({ entity_id: eggs })
  await write(undoMakeOwnTask, made)
  expect(await task(eggs)).toEqual({ ...before, updated_at: expect.any(String) })
  expect(await liveLinks()).not.toContainEqual({ entity_id: eggs })
})

test('undoing `makeOwnTask` restores the origin and position of a subtask', async () => {
  const { write, milk, task } = library
  const made = await write(makeOwnTask, milk)
  expect(made).toMatchObject({ linkWritten: false, sortKey: 'a' })
  expect(await task(milk)).toMatchObject({ origin: 'person', sort_key: null })
  await write(undoMakeOwnTask, made)
  expect(await task(milk)).toMatchObject({ origin: 'found', sort_key: 'a' })
})

test('refuses impossible changes to subtasks', async () => {
  const { write, milk, bread } = library
  const made = await write(makeOwnTask, milk)
  await write(addSubtask, { taskId: milk, name: 'Oat milk' })
  await expect(write(undoMakeOwnTask, made)).rejects.toThrow('cannot go back')
  await expect(write(makeOwnTask, milk)).rejects.toThrow('already a task of its own')
  await expect(write(addSubtask, { taskId: bread, name: 'Rye' })).rejects.toThrow('cannot have')
  await expect(write(addSubtask, { taskId: milk, name: '- [ ]' })).rejects.toThrow('some words')
})
