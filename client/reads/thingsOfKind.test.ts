import { idFrom } from '@fendles/core/ids/recordId'
import { synced_records } from '@fendles/core/schema/calendarTables'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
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
  thingFilingRow,
  thingRow,
} from '../database/testRows'
import { LIBRARY_ENTRIES_SQL, type LibraryEntry } from './libraryEntries'
import { readOnce } from './makeRead'
import { recentPlacesRead, recentThingsRead } from './recentReads'
import { kindThingRows, parseThingRow } from './savedThings'
import { fendleRootIdsForKindRead, kindThingsRead, thingsByKindRead } from './thingsOfKind'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'A', sort_order: 2 }),
    fendleRow({ id: 'B', sort_order: 1 }),
    fendleRow({ id: 'C', sort_order: 1 }),
    fendleRow({ id: 'A1', parent_id: 'A' }),
    fendleRow({ id: 'A2', parent_id: 'A1' }),
    fendleRow({ id: 'gone', parent_id: 'A', ...GONE }),
  ])
  await addRows(db, notes, [
    noteRow({ id: 'on A', parent_item_id: 'on B' }),
    noteRow({ id: 'on A twice' }),
    noteRow({ id: 'on B' }),
    noteRow({ id: 'on C' }),
    noteRow({ id: 'archived on B', status: 'archived' }),
  ])
  await addRows(db, noteFilings, [
    filingRow('on A', 'A2'),
    filingRow('on A twice', 'A1'),
    filingRow('on A twice', 'A2'),
    filingRow('on A twice', 'B', GONE),
    filingRow('on B', 'B'),
    filingRow('on C', 'C'),
    filingRow('archived on B', 'B'),
  ])
})
afterAll(() => db.close())

test.each([
  ['two votes against one', { notes: ['on A twice', 'on B'] }, ['A']],
  ['a tie', { notes: ['on A', 'on B'] }, []],
  ['half of the votes', { notes: ['on A twice', 'on B', 'on C'] }, []],
  ['an archived note', { notes: ['on A', 'archived on B'] }, ['A']],
  ['fendles of its own', { notes: ['on A twice'], fendles: ['C', 'B'] }, ['B', 'C']],
  ['a deleted fendle of its own', { notes: ['on A'], fendles: ['gone'] }, ['A']],
])('the top fendles of a thing with %s', async (id, { notes, fendles = [] }: Filed, roots) => {
  await addRows(db, things, [thingRow({ id, kind: 'book', created_by: 'user' })])
  await addRows(
    db,
    thingLinks,
    notes.map((note) => linkRow(note, id)),
  )
  await addRows(
    db,
    thingFilings,
    fendles.map((fendle) => thingFilingRow(id, fendle)),
  )
  const rows = await readOnce(db, fendleRootIdsForKindRead('book'))
  const found = rows.filter(({ thingId }) => thingId === id).map(({ rootId }) => rootId)
  expect(found).toEqual(roots)
})

type Filed = { notes: string[]; fendles?: string[] }

test('the list of a kind is the same from the table and from the library entries', async () => {
  const own = { created_by: 'user', kind: 'event' }
  await addRows(db, things, [
    thingRow({ id: 'concert', ...own, all_day: true, state: 'attended' }),
    thingRow({ id: 'dinner', ...own }),
    thingRow({ id: 'oldest', ...own, created_at: '2025-01-01' }),
    thingRow({ id: 'from a calendar', ...own }),
    thingRow({ id: 'date from a calendar', ...own, occurrence_of: 'from a calendar' }),
    thingRow({ id: 'only named', kind: 'event' }),
  ])
  await addRows(db, synced_records, [
    {
      id: '1',
      connection_id: 'c',
      local_table: 'entities',
      local_id: 'from a calendar',
      origin: 'provider',
      ...rowTimes,
    },
  ])
  const rows = await readOnce(db, kindThingsRead('event'))
  expect(rows.map(({ thingId }) => thingId)).toEqual(['dinner', 'concert', 'oldest'])
  const entries = await db.getAll<LibraryEntry>(LIBRARY_ENTRIES_SQL)
  const listed = kindThingRows(entries, 'event', new Map([['concert', [idFrom('A')]]]))
  expect(listed).toEqual(
    rows.map((row) => parseThingRow(row, row.thingId === 'concert' ? [idFrom('A')] : [])),
  )
  expect(listed[1]).toMatchObject({
    state: 'attended',
    event: { allDay: true, startsAt: null },
    fendleRootIds: ['A'],
  })
})

test('places by name, by age and by their last change', async () => {
  const place = { kind: 'place', created_by: 'user', lat: 1, lng: 2 }
  await addRows(db, things, [
    thingRow({ id: 'bakery', ...place, updated_at: '2026-05-01' }),
    thingRow({ id: 'Cinema', ...place, created_at: '2026-06-01', updated_at: '2026-07-01' }),
    thingRow({ id: 'Attic', ...place, lat: null, updated_at: '2026-08-01' }),
  ])
  const namesOf = (rows: { name: string }[]) => rows.map(({ name }) => name)
  const sorted = async (sort?: 'nameAsc' | 'lastState') =>
    namesOf(await readOnce(db, thingsByKindRead('place', sort)))
  expect(await sorted('nameAsc')).toEqual(['Attic', 'bakery', 'Cinema'])
  expect(await sorted()).toEqual(['Cinema', 'Attic', 'bakery'])
  expect(await sorted('lastState')).toEqual(await sorted())
  expect(namesOf(await readOnce(db, recentThingsRead('place', 2)))).toEqual(['Attic', 'Cinema'])
  expect(namesOf(await readOnce(db, recentPlacesRead(2)))).toEqual(['Cinema', 'bakery'])
})
