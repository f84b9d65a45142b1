import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import {
  addRows,
  fendleRow,
  filingRow,
  GONE,
  linkRow,
  noteRow,
  thingFilingRow,
  thingRow,
} from '../../database/testRows'
import { readOnce } from '../makeRead'
import { getFendleContentIds, noteFendleIdsRead, notesOnFendlePageRead } from './filings'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [fendleRow({ id: 'home' }), fendleRow({ id: 'attic', ...GONE })])
  await addRows(db, notes, [
    noteRow({ id: 'note' }),
    noteRow({ id: 'archived', status: 'archived' }),
    noteRow({ id: 'part', parent_item_id: 'note' }),
    noteRow({ id: 'deleted', ...GONE }),
  ])
  await addRows(db, noteFilings, [
    filingRow('note', 'home', { created_at: '2026-01-02' }),
    filingRow('note', 'attic', { created_at: '2026-01-01' }),
    filingRow('note', 'moved away', GONE),
    filingRow('archived', 'home', { created_at: '2026-01-01' }),
    filingRow('part', 'home', { created_at: '2026-01-03' }),
    filingRow('deleted', 'home'),
  ])
  const pan = { kind: 'product', name: 'Pan' }
  await addRows(db, things, [
    thingRow({ id: 'pan', ...pan }),
    thingRow({ id: 'same pan', ...pan }),
    thingRow({ id: 'lost', ...pan, ...GONE }),
  ])
  await addRows(db, thingFilings, [
    thingFilingRow('pan', 'home'),
    thingFilingRow('lost', 'home'),
    thingFilingRow('same pan', 'home', GONE),
  ])
  await addRows(db, thingLinks, [
    linkRow('note', 'pan'),
    linkRow('note', 'same pan'),
    linkRow('note', 'lost'),
    linkRow('archived', 'pan', GONE),
  ])
})
afterAll(() => db.close())

test('lists a note’s fendles, even deleted ones, in the order it was filed on them', async () => {
  expect(await readOnce(db, noteFendleIdsRead([idFrom('note'), idFrom('deleted')]))).toEqual([
    { noteId: 'note', fendleId: 'attic' },
    { noteId: 'note', fendleId: 'home' },
  ])
  expect(await readOnce(db, noteFendleIdsRead([]))).toEqual([])
})

test('a fendle’s page lists only current notes; its contents also include archived notes, subnotes and things', async () => {
  const members = await readOnce(db, notesOnFendlePageRead([idFrom('home')]))
  expect(members.map(({ noteId }) => noteId)).toEqual(['note'])
  expect(await getFendleContentIds(db, [idFrom('empty'), idFrom('home')])).toEqual(
    new Map([
      ['home', ['archived', 'note', 'part', 'pan']],
      ['empty', []],
    ]),
  )
  expect(await getFendleContentIds(db, [])).toEqual(new Map())
})
