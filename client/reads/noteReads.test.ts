import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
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
import { entities } from '../schema/entities'
import { categories, item_categories } from '../schema/fendleTables'
import { items } from '../schema/items'
import { attachments, item_entities, recordings } from '../schema/noteTables'
import { readOnce } from './makeRead'
import {
  allItemsNewestRead,
  browseCountsRead,
  getItemPreviewsByIds,
  subtaskCountsRead,
} from './noteReads'
import { recentSavesRead, recentSaveThingsRead } from './recentReads'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const on = (day: string) => ({ created_at: `2026-03-${day}T10:00:00.000000Z` })
  await addRows(db, items, [
    noteRow({ id: 'old', due_all_day: true, enrichment: { title: 'Old' }, ...on('01') }),
    noteRow({ id: 'b', ...on('03') }),
    noteRow({ id: 'a', ...on('03') }),
    noteRow({ id: 'done', status: 'done', ...on('04') }),
    noteRow({ id: 'archived', status: 'archived', parent_item_id: 'old' }),
    noteRow({ id: 'done part', status: 'done', parent_item_id: 'old' }),
    noteRow({ id: 'open part', parent_item_id: 'a' }),
    noteRow({ id: 'deleted part', parent_item_id: 'a', ...GONE }),
    noteRow({ id: 'page', source_url: 'https://example.org', ...on('05') }),
  ])
  await addRows(db, categories, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
  ])
  await addRows(db, item_categories, [
    filingRow('old', 'kitchen'),
    filingRow('done', 'home'),
    filingRow('a', 'home', GONE),
  ])
  await addRows(db, entities, [
    thingRow({ id: 'task' }),
    thingRow({ id: 'ticked', state: 'done' }),
    thingRow({ id: 'pan', kind: 'product' }),
  ])
  await addRows(db, item_entities, [
    linkRow('b', 'task'),
    linkRow('a', 'ticked'),
    linkRow('old', 'pan'),
    linkRow('b', 'pan'),
  ])
  await addRows(db, recordings, [{ id: 'sound', item_id: 'b', ...rowTimes }])
  await addRows(db, attachments, [{ id: 'scan', item_id: 'a' }])
})
afterAll(() => db.close())

test.each([
  [{}, ['page', 'a', 'b', 'old']],
  [{ includeDone: true, limit: 2 }, ['page', 'done']],
  [{ type: 'task' }, ['b']],
  [{ type: 'text' }, ['page', 'a', 'old']],
  [{ categoryId: 'home', includeDone: true }, ['done', 'old']],
  [{ categoryId: 'kitchen' }, ['old']],
])('the notes with %j', async (options, ids) => {
  const notes = await readOnce(db, allItemsNewestRead(options))
  expect(notes.map(({ id }) => id)).toEqual(ids)
})

test.each([
  [undefined, { 0: 3, 1: 1 }],
  [{ includeDone: true }, { 0: 4, 1: 1 }],
  [{ categoryId: 'home' }, { 0: 1 }],
  [{ categoryId: 'nowhere' }, {}],
])('the counts with %j', async (population, counts) => {
  const rows = await readOnce(db, browseCountsRead(population))
  expect(Object.fromEntries(rows.map(({ isTask, count }) => [isTask, count]))).toEqual(counts)
})

test('parts of notes are counted, archived ones too', async () => {
  const old = { parentItemId: 'old', total: 2, done: 1 }
  const a = { parentItemId: 'a', total: 1, done: 0 }
  expect(await readOnce(db, subtaskCountsRead(null))).toEqual(expect.arrayContaining([old, a]))
  expect(await readOnce(db, subtaskCountsRead(['old', 'b']))).toEqual([old])
  const moreThanParameters = Array.from({ length: 40_000 }, (_, n) => `note ${n}`)
  expect(await readOnce(db, subtaskCountsRead([...moreThanParameters, 'old']))).toEqual([old])
})

test('previews of notes come decoded', async () => {
  const previews = await getItemPreviewsByIds(db, ['old', 'unknown'])
  expect([...previews.keys()]).toEqual(['old'])
  expect(previews.get('old')).toMatchObject({ dueAllDay: true, enrichment: { title: 'Old' } })
  expect(await getItemPreviewsByIds(db, [])).toEqual(new Map())
})

test('recent saves say what is on them and come with their things', async () => {
  expect(await readOnce(db, recentSavesRead('Notes', 2))).toMatchObject([
    { id: 'a', hasRecording: 0, inArticles: 0, hasFile: 1 },
    { id: 'b', hasRecording: 1, inArticles: 0, hasFile: 0 },
  ])
  expect(await readOnce(db, recentSavesRead('Articles', 9))).toMatchObject([
    { id: 'page', inArticles: 1 },
  ])
  const things = await readOnce(db, recentSaveThingsRead('Notes', 2))
  expect(things.map(({ itemId, name }) => [itemId, name])).toEqual([
    ['b', 'pan'],
    ['b', 'task'],
    ['a', 'ticked'],
  ])
})
