import { completeTask, reopenTask } from '@fendles/client/writes/tasks/taskActions'
import { openTestTasks, TEXT, type TestTasks } from '@fendles/client/writes/tasks/testTasks'
import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { changingTasks } from './taskChanges'

let library: TestTasks

beforeEach(async () => {
  library = await openTestTasks()
})
afterEach(() => library.db.close())

const OPEN = ['Shopping open', 'Milk open', 'Bread open']

test.each([
  ['complete', 'Marked done 3', ['Shopping done', 'Milk done', 'Bread done']],
  ['delete', 'Deleted 3', []],
] as const)(
  'can %s selected subtasks together with their task, and undo that',
  async (verb, did, after) => {
    const { list, milk, bread, states, text } = library
    const ids = [list, milk, bread]
    const { write, undo, ...wording } = changingTasks(library, verb, ids)
    const changes = await write(ids)
    expect(changes).toHaveLength(1)
    expect(wording.did(changes)).toBe(did)
    expect(await states()).toEqual(after)
    expect((await undo(changes)).toSorted()).toEqual(ids.toSorted())
    expect([await states(), await text()]).toEqual([OPEN, TEXT])
  },
)

test('completes only open tasks, and undo skips tasks that have changed since', async () => {
  const { milk, bread, states, write } = library
  await write(completeTask, milk)
  const ids = [milk, idFrom<ThingId>('gone'), bread]
  const bulk = changingTasks(library, 'complete', ids)
  const changes = await bulk.write(ids)
  expect(changes.flatMap(({ taskIds }) => taskIds)).toEqual([bread])
  await write(reopenTask, bread)
  expect(await bulk.undo(changes)).toEqual([])
  expect(await states()).toEqual(['Shopping open', 'Milk done', 'Bread open'])
})
