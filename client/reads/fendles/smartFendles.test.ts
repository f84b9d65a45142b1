import type { SmartFendleFilters } from '@fendles/core/fendles/smartFendle'
import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, smart_fendles } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, TEST_USER, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  rowTimes,
  thingRow,
} from '../../database/testRows'
import { readOnce } from '../makeRead'
import { listedNotesRead } from '../notes/noteLists'
import { unpackRowsOnce } from '../packedRead'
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

test.each<[string, SmartFendleFilters, string[]]>([
  ['all notes that aren’t archived, if it has no filters', {}, ['bread', 'salad', 'soup']],
  ['notes with a word in the title or the text', { text: 'tomato' }, ['salad', 'soup']],
  ['notes with a percent sign, which isn’t a wildcard', { text: '100%' }, ['soup']],
  ['only notes that contain every word', { text: 'leaves  tomato' }, ['salad']],
  [
    'notes on any of several fendles',
    { fendleIds: [idFrom('home'), idFrom('travel')] },
    ['bread', 'soup'],
  ],
  ['notes on a fendle inside the chosen one', { fendleIds: [idFrom('house')] }, ['soup']],
  ['notes with a task', { thingKinds: ['task'] }, ['salad', 'soup']],
  ['notes with an open task', { hasOpenTask: true }, ['soup']],
  ['notes saved at or after a time', { savedAfter: '2026-03-02T10:00:00.5Z' }, ['bread', 'salad']],
  ['notes saved before a time', { savedBefore: '2026-03-02T10:00:00.5Z' }, ['soup']],
  [
    'notes saved after a time in another time zone',
    { savedAfter: '2026-03-02T12:00:00.6+02:00' },
    ['bread'],
  ],
  ['no notes if none matches all filters', { text: 'tomato', thingKinds: ['product'] }, []],
])('a smart fendle lists %s', async (_which, filters, ids) => {
  const notes = unpackRowsOnce(await readOnce(db, listedNotesRead({ kind: 'smart', filters }, [])))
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
