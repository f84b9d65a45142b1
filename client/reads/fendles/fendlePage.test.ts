import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings, thingFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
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
import { countNotesOnFendles } from '../../library/countNotesOnFendles'
import { readOnce } from '../makeRead'
import { listedNotesRead } from '../notes/noteLists'
import { unpackRowsOnce } from '../packedRead'
import {
  noteCardsInFendleRead,
  noteCountInFendleRead,
  notesInFendleRead,
  openTasksInFendleRead,
  placesInFendleRead,
} from './fendlePage'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'trips' }),
    fendleRow({ id: 'rome', parent_id: 'trips' }),
    fendleRow({ id: 'food', parent_id: 'rome' }),
    fendleRow({ id: 'gone', parent_id: 'trips', ...GONE }),
    fendleRow({ id: 'work' }),
  ])
  const on = (day: number) => ({ created_at: `2026-01-0${day}T10:00:00.000000Z` })
  await addRows(db, notes, [
    noteRow({ id: 'oldest, on trips', ...on(1) }),
    noteRow({ id: 'on food and work', ...on(2) }),
    noteRow({ id: 'on trips and rome', ...on(3) }),
    noteRow({ id: 'archived', status: 'archived' }),
    noteRow({ id: 'deleted', ...GONE }),
    noteRow({ id: 'on a deleted fendle' }),
    noteRow({ id: 'taken off' }),
    noteRow({ id: 'on work' }),
  ])
  await addRows(db, noteFilings, [
    filingRow('oldest, on trips', 'trips'),
    filingRow('on food and work', 'work', on(1)),
    filingRow('on food and work', 'food', on(2)),
    filingRow('on trips and rome', 'trips', on(1)),
    filingRow('on trips and rome', 'rome', on(2)),
    filingRow('archived', 'trips'),
    filingRow('deleted', 'trips'),
    filingRow('on a deleted fendle', 'gone'),
    filingRow('taken off', 'trips', GONE),
    filingRow('on work', 'work'),
  ])
  await addRows(db, things, [
    thingRow({ id: 'some day' }),
    thingRow({ id: 'late', due_on: '2026-03-01' }),
    thingRow({ id: 'soon', due_on: '2026-03-09' }),
    thingRow({ id: 'done', state: 'done' }),
    thingRow({ id: 'of work' }),
    thingRow({ id: 'Forum', kind: 'place', ...on(1) }),
    thingRow({ id: 'Museum', kind: 'place', ...on(2) }),
    thingRow({ id: 'Office', kind: 'place' }),
    thingRow({ id: 'Closed', kind: 'place', ...GONE }),
  ])
  await addRows(db, thingFilings, [thingFilingRow('Forum', 'rome', { assigned_by: 'user' })])
  await addRows(db, thingLinks, [
    linkRow('oldest, on trips', 'some day'),
    linkRow('oldest, on trips', 'done'),
    linkRow('on trips and rome', 'late'),
    linkRow('on food and work', 'soon'),
    linkRow('on work', 'of work'),
    linkRow('oldest, on trips', 'Museum'),
    linkRow('on food and work', 'Museum'),
    linkRow('archived', 'Office'),
    linkRow('on work', 'Office'),
    linkRow('on work', 'Closed'),
  ])
})
afterAll(() => db.close())

test('the number of notes on a fendle is unknown, not 0, until they have been counted', async () => {
  const counts = () =>
    Promise.all(
      [false, true].map((onlyHere) =>
        readOnce(db, noteCountInFendleRead({ fendleId: idFrom('trips'), onlyHere })),
      ),
    )
  expect(await counts()).toEqual([[], []])
  await db.writeTransaction(countNotesOnFendles)
  expect(await counts()).toEqual([[{ n: 3 }], [{ n: 2 }]])
})

// A large fendle uses another query for its notes, which has to give the same result.
test.each([
  ['small', 0],
  ['large', 5000],
])('lists the notes of a %s fendle', async (_size, counted) => {
  await db.execute(Sql`DELETE FROM fendle_counts`)
  await db.execute(Sql`DELETE FROM counted_notes`)
  await db.execute(Sql`INSERT INTO fendle_counts (fendle_id, notes) VALUES ('trips', ?)`, [counted])
  await db.execute(
    Sql`WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?)
    INSERT INTO counted_notes (note_id, fendle_id) SELECT i, 'trips' FROM n`,
    [counted],
  )
  const read = async (onlyHere: boolean, limit = 10) => {
    const rows = await readOnce(
      db,
      notesInFendleRead({ fendleId: idFrom('trips'), onlyHere, limit }),
    )
    return rows.map(({ id, fendleName }) => [id, fendleName])
  }
  const inAll = [
    ['on trips and rome', 'rome'],
    ['on food and work', 'food'],
    ['oldest, on trips', null],
  ]
  expect(await read(false)).toEqual(inAll)
  expect(await read(false, 2)).toEqual(inAll.slice(0, 2))
  expect(await read(true)).toEqual([
    ['on trips and rome', null],
    ['oldest, on trips', null],
  ])
})

test.each([
  ['with nested fendles', false],
  ['without nested fendles', true],
])(
  'the list for sorting and filtering has the same notes as the fendle’s page, %s',
  async (_scope, onlyHere) => {
    const scope = { fendleId: idFrom<FendleId>('trips'), onlyHere }
    const listed = unpackRowsOnce(
      await readOnce(db, listedNotesRead({ kind: 'fendle', scope }, [])),
    )
    const onPage = await readOnce(db, notesInFendleRead({ ...scope, limit: 10 }))
    expect(listed.map(({ id }) => id)).toEqual(onPage.map(({ id }) => id))
    const ids = listed.map(({ id }) => id)
    const cards = await readOnce(db, noteCardsInFendleRead(idFrom('trips'), ids))
    if (!onlyHere) expect(new Set(cards)).toEqual(new Set(onPage))
  },
)

test('reads the places that are on a fendle directly or through a note', async () => {
  const read = async (onlyHere: boolean, limit = 9) => {
    const rows = await readOnce(
      db,
      placesInFendleRead({ fendleId: idFrom('trips'), onlyHere, limit }),
    )
    return rows.map(({ id, notes, fendleIds, total }) => [id, notes, JSON.parse(fendleIds), total])
  }
  const museum = ['Museum', 2, ['food', 'trips', 'work'], 2]
  expect(await read(false)).toEqual([museum, ['Forum', 0, ['rome'], 2]])
  expect(await read(false, 1)).toEqual([museum])
  expect(await read(true)).toEqual([['Museum', 2, ['food', 'trips', 'work'], 1]])
})

test('lists the first open tasks of a fendle by due date, with the number of all its open tasks', async () => {
  const read = async (onlyHere: boolean, limit: number) => {
    const rows = await readOnce(
      db,
      openTasksInFendleRead({ fendleId: idFrom('trips'), onlyHere, limit }),
    )
    return rows.map(({ id, total }) => [id, total])
  }
  expect(await read(false, 2)).toEqual([
    ['late', 3],
    ['soon', 3],
  ])
  expect(await read(true, 9)).toEqual([
    ['late', 2],
    ['some day', 2],
  ])
})
