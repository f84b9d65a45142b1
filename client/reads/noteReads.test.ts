import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { attachments, recordings, thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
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
import { readOnce } from './makeRead'
import {
  allNotesNewestRead,
  browseCountsRead,
  getNotePreviewsByIds,
  subtaskCountsRead,
} from './noteReads'
import { recentNotesRead } from './recentNotes'
import { recentSavesRead, recentSaveThingsRead } from './recentReads'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const on = (day: string) => ({ created_at: `2026-03-${day}T10:00:00.000000Z` })
  await addRows(db, notes, [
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
  await addRows(db, fendles, [
    fendleRow({ id: 'home', color: 'fern' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
  ])
  await addRows(db, noteFilings, [
    filingRow('old', 'kitchen'),
    filingRow('done', 'home'),
    filingRow('a', 'home', GONE),
  ])
  await addRows(db, things, [
    thingRow({ id: 'task' }),
    thingRow({ id: 'ticked', state: 'done' }),
    thingRow({ id: 'pan', kind: 'product' }),
  ])
  await addRows(db, thingLinks, [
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
  [{ fendleId: idFrom<FendleId>('home'), includeDone: true }, ['done', 'old']],
  [{ fendleId: idFrom<FendleId>('kitchen') }, ['old']],
])('the notes with %j', async (options, ids) => {
  const notes = await readOnce(db, allNotesNewestRead(options))
  expect(notes.map(({ id }) => id)).toEqual(ids)
})

test('the newest notes come with what their cards show', async () => {
  const [page, done, a, b, old] = await readOnce(db, recentNotesRead(5))
  expect([page, done, a].map((note) => note?.id)).toEqual(['page', 'done', 'a'])
  expect(done).toMatchObject({ fendleName: 'home', kinds: null, openTasks: 0 })
  expect(a).toMatchObject({ fendleName: null, kinds: 'task', openTasks: 0 })
  expect(b?.kinds?.split(',').toSorted()).toEqual(['product', 'task'])
  expect(b?.openTasks).toBe(1)
  expect(old).toMatchObject({ fendleName: 'kitchen', fendleColor: 'fern', kinds: 'product' })
})

test.each([
  [undefined, { 0: 3, 1: 1 }],
  [{ includeDone: true }, { 0: 4, 1: 1 }],
  [{ fendleId: idFrom<FendleId>('home') }, { 0: 1 }],
  [{ fendleId: idFrom<FendleId>('nowhere') }, {}],
])('the counts with %j', async (population, counts) => {
  const rows = await readOnce(db, browseCountsRead(population))
  expect(Object.fromEntries(rows.map(({ isTask, count }) => [isTask, count]))).toEqual(counts)
})

test('parts of notes are counted, archived ones too', async () => {
  const old = { parentNoteId: 'old', total: 2, done: 1 }
  const a = { parentNoteId: 'a', total: 1, done: 0 }
  expect(await readOnce(db, subtaskCountsRead(null))).toEqual(expect.arrayContaining([old, a]))
  expect(await readOnce(db, subtaskCountsRead(['old', 'b']))).toEqual([old])
  const moreThanParameters = Array.from({ length: 40_000 }, (_, n) => `note ${n}`)
  expect(await readOnce(db, subtaskCountsRead([...moreThanParameters, 'old']))).toEqual([old])
})

test('previews of notes come decoded', async () => {
  const previews = await getNotePreviewsByIds(db, [idFrom('old'), idFrom('unknown')])
  expect([...previews.keys()]).toEqual(['old'])
  expect(previews.get('old')).toMatchObject({ dueAllDay: true, enrichment: { title: 'Old' } })
  expect(await getNotePreviewsByIds(db, [])).toEqual(new Map())
})

test('recent saves say what is on them and come with their things', async () => {
  expect(await readOnce(db, recentSavesRead('note', 2))).toMatchObject([
    { id: 'a', hasRecording: 0, inArticles: 0, hasFile: 1 },
    { id: 'b', hasRecording: 1, inArticles: 0, hasFile: 0 },
  ])
  expect(await readOnce(db, recentSavesRead('article_paper', 9))).toMatchObject([
    { id: 'page', inArticles: 1 },
  ])
  const things = await readOnce(db, recentSaveThingsRead('note', 2))
  expect(things.map(({ noteId, name }) => [noteId, name])).toEqual([
    ['b', 'pan'],
    ['b', 'task'],
    ['a', 'ticked'],
  ])
})
