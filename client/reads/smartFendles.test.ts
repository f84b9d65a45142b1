import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, smart_fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  rowTimes,
  thingRow,
} from '../database/testRows'
import { readOnce } from './makeRead'
import { listedNotes, listedNotesRead } from './noteLists'
import { smartFendlesRead } from './smartFendles'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const on = (day: string) => ({ created_at: `2026-03-${day}T10:00:00.500000Z` })
  await addRows(db, notes, [
    noteRow({ id: 'soup', content: '100% Tomato', ...on('01') }),
    noteRow({ id: 'salad', title: 'TOMATO salad', content: '1000 leaves', ...on('02') }),
    noteRow({ id: 'bread', ...on('03') }),
    noteRow({ id: 'archived', content: 'tomato', status: 'archived' }),
    noteRow({ id: 'deleted', content: 'tomato', ...GONE }),
    noteRow({ id: 'part', content: 'tomato', parent_item_id: 'soup' }),
  ])
  await addRows(db, fendles, [fendleRow({ id: 'home', parent_id: 'house' })])
  await addRows(db, noteFilings, [
    filingRow('soup', 'home'),
    filingRow('bread', 'travel'),
    filingRow('salad', 'home', GONE),
  ])
  await addRows(db, things, [
    thingRow({ id: 'open' }),
    thingRow({ id: 'done', state: 'done' }),
    thingRow({ id: 'pan', kind: 'product' }),
  ])
  await addRows(db, thingLinks, [
    linkRow('soup', 'open'),
    linkRow('salad', 'done'),
    linkRow('bread', 'pan'),
  ])
})
afterAll(() => db.close())

test.each<[SmartFendleFilters, string[]]>([
  [{}, ['bread', 'salad', 'soup']],
  [{ text: 'tomato' }, ['salad', 'soup']],
  [{ text: '100%' }, ['soup']],
  [{ text: 'leaves  tomato' }, ['salad']],
  [{ fendleIds: [idFrom('home'), idFrom('travel')] }, ['bread', 'soup']],
  [{ fendleIds: [idFrom('house')] }, ['soup']],
  [{ thingKinds: ['task'] }, ['salad', 'soup']],
  [{ hasOpenTask: true }, ['soup']],
  [{ savedAfter: '2026-03-02T10:00:00.5Z' }, ['bread', 'salad']],
  [{ savedBefore: '2026-03-02T10:00:00.5Z' }, ['soup']],
  [{ savedAfter: '2026-03-02T12:00:00.6+02:00' }, ['bread']],
  [{ text: 'tomato', thingKinds: ['product'] }, []],
])('a smart fendle with %j contains %j', async (filters, ids) => {
  const notes = listedNotes(await readOnce(db, listedNotesRead({ kind: 'smart', filters }, [])))
  expect(notes.map(({ id }) => id)).toEqual(ids)
})

test('lists smart fendles by name', async () => {
  const row = { user_id: TEST_USER, ...rowTimes }
  await addRows(db, smart_fendles, [
    { id: '1', name: 'Work', ...row },
    { id: '2', name: 'Garden', ...row },
    { id: '3', name: 'Deleted', ...row, ...GONE },
  ])
  expect((await readOnce(db, smartFendlesRead())).map(({ name }) => name)).toEqual([
    'Garden',
    'Work',
  ])
})
