import { idFrom, newId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { addRows, noteRow } from '../../database/testRows'
import { setSubNoteDone } from './setSubNoteDone'
import { openTestTasks, type TestTasks } from './testTasks'

let library: TestTasks

beforeEach(async () => {
  library = await openTestTasks()
})
afterEach(() => library.db.close())

test('ticks a subnote only once', async () => {
  const { db, note, write, queued } = library
  const id = newId()
  await addRows(db, notes, [noteRow({ id, parent_item_id: note })])
  const tick = () => write(setSubNoteDone, id, { done: true })
  await tick()
  await tick()
  expect((await queued()).map(({ payload }) => payload)).toEqual([{ status: 'done' }])
  await expect(write(setSubNoteDone, idFrom('gone'), { done: true })).rejects.toThrow('(gone)')
})
