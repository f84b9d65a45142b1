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

test('a note under another one is ticked, once', async () => {
  const { db, note, write, queued } = library
  await addRows(db, notes, [noteRow({ id: 'sub', parent_item_id: note })])
  const tick = () => write(setSubNoteDone, 'sub', { done: true })
  expect(await tick()).toEqual({ changed: true, parentNoteId: note })
  expect(await tick()).toEqual({ changed: false, parentNoteId: note })
  expect((await queued()).map(({ payload }) => payload)).toEqual([{ status: 'done' }])
  await expect(write(setSubNoteDone, 'gone', { done: true })).rejects.toThrow('(gone)')
})
