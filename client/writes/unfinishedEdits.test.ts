import { newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { NO_TASK_DAY } from '@fendles/core/tasks/taskDay'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import { addTask } from './checklists/typedTask'
import { createFendle } from './fendles/createFendle'
import { setFendleDescription } from './fendles/editFendle'
import { ChangedSinceError } from './notes/notePageRuleError'
import { runWrite, type Write } from './runWrite'
import {
  finishEdit,
  readUnfinishedEdits,
  storeUnfinishedEdit,
  type UnfinishedEdit,
} from './unfinishedEdits'

let db: TestLibrary
beforeEach(async () => {
  db = await openTestLibrary()
})
afterEach(() => db.close())

const write = <Args extends unknown[], Result>(change: Write<Args, Result>, ...args: Args) =>
  runWrite(db, change, args, { userId: TEST_USER })

const texts = async (sql: Sql) => (await db.getAll<{ text: string }>(sql)).map(({ text }) => text)

test('saves interrupted edits, then deletes the copies made while typing', async () => {
  const { taskId, noteId } = await write(addTask, { name: 'Pack', zone: 'UTC' })
  const fendleId = await write(createFendle, { name: 'Trips', parentId: null })
  const edits: UnfinishedEdit[] = [
    { kind: 'task name', id: taskId, text: 'Pack the bag' },
    { kind: 'added subtask', id: taskId, lineId: newId(), text: 'Socks' },
    { kind: 'added subtask', id: taskId, lineId: newId(), text: 'Boots' },
    { kind: 'added note task', id: noteId, lineId: newId(), text: 'Buy tea' },
    { kind: 'added task', lineId: newId(), text: 'Call Ana', task: PLAIN_TASK },
    { kind: 'added event', lineId: newId(), text: 'Dinner', event: PLAIN_EVENT },
    { kind: 'fendle name', id: fendleId, text: 'Journeys' },
    { kind: 'fendle description', id: fendleId, text: ' By train ' },
  ]
  for (const edit of edits) {
    await storeUnfinishedEdit({ phase: 'ready', db, write }, { ...edit, text: 'a' })
    await storeUnfinishedEdit({ phase: 'ready', db, write }, edit)
  }
  const stored = await readUnfinishedEdits(db)
  expect(stored).toHaveLength(edits.length)
  for (const edit of stored) await write(finishEdit, edit)

  expect(await readUnfinishedEdits(db)).toEqual([])
  const names = await texts(Sql`SELECT name AS text FROM entities ORDER BY id`)
  const inNote = ['Pack the bag', 'Buy tea'] // The note's new checklist.
  const added = ['Socks', 'Boots', 'Call Ana', 'Dinner']
  expect(names.filter((name) => !inNote.includes(name))).toEqual(added)
  expect(names).toEqual(expect.arrayContaining(inNote))
  expect(await texts(Sql`SELECT content AS text FROM items`)).toEqual([
    'Pack the bag\n\n- [ ] Buy tea',
    'Call Ana',
  ])
  expect(await texts(Sql`SELECT name || ': ' || description AS text FROM categories`)).toEqual([
    'Journeys: By train',
  ])
})

const PLAIN_TASK = { day: NO_TASK_DAY, recurrence: null, zone: 'UTC', fendles: [] }
const PLAIN_EVENT = {
  times: { startsAt: '2026-12-30T18:00:00.000Z', endsAt: null, allDay: false, timezone: 'UTC' },
  placeId: null,
}

test('unfinished text doesn’t replace newer text', async () => {
  const fendleId = await write(createFendle, { name: 'Trips', parentId: null })
  const describe = (description: string) => write(setFendleDescription, { fendleId, description })
  await describe('By train')
  const edit = { kind: 'fendle description', id: fendleId, text: 'By t', over: 'By train' } as const
  await storeUnfinishedEdit({ phase: 'ready', db, write }, edit)
  await describe('By train and by bike')
  await expect(write(finishEdit, edit)).rejects.toThrow(ChangedSinceError)
  expect(await texts(Sql`SELECT description AS text FROM categories`)).toEqual([
    'By train and by bike',
  ])
})
