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
import {
  childFendleCountsRead,
  fendleDeltasRead,
  fendleHoldingsRead,
  fendlesInUseRead,
  homeFendleStatsRead,
  mostActiveFendlesRead,
} from './fendleCounts'

const OPENED_AT = '2026-03-01T10:00:00.000000Z'
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'home', sort_order: 2 }),
    fendleRow({ id: 'travel', sort_order: 1, color: '#aabbcc', icon: 'T' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
    fendleRow({ id: 'shelf', parent_id: 'kitchen' }),
    fendleRow({ id: 'garden', parent_id: 'home' }),
    fendleRow({ id: 'attic', parent_id: 'home', ...GONE }),
    fendleRow({ id: 'trunk', parent_id: 'attic' }),
    fendleRow({ id: 'egg', parent_id: 'hen' }),
    fendleRow({ id: 'hen', parent_id: 'egg' }),
  ])
  await addRows(db, notes, [
    noteRow({ id: 'note', created_at: OPENED_AT, updated_at: '2026-04-01T10:00:00.000000Z' }),
    noteRow({ id: 'new', created_at: '2026-03-01T10:00:00.000001Z' }),
    noteRow({ id: 'done', status: 'done' }),
    noteRow({ id: 'archived', status: 'archived' }),
    noteRow({ id: 'deleted', ...GONE }),
    noteRow({ id: 'part', parent_item_id: 'note' }),
    noteRow({ id: 'buy milk' }),
    noteRow({ id: 'unfiled again' }),
    noteRow({ id: 'in the trunk' }),
  ])
  // The whole note “buy milk” is a task, so it isn't counted as a note.
  await addRows(db, things, [thingRow({ id: 'milk' })])
  await addRows(db, thingLinks, [linkRow('buy milk', 'milk', { anchor_text: 'buy milk' })])
  await addRows(db, noteFilings, [
    ...['note', 'new', 'done', 'archived', 'deleted', 'part', 'buy milk'].map((id) =>
      filingRow(id, 'shelf'),
    ),
    filingRow('note', 'kitchen'),
    filingRow('note', 'garden'),
    filingRow('unfiled again', 'shelf', GONE),
    filingRow('in the trunk', 'trunk'),
    filingRow('done', 'egg'),
  ])
  await db.writeTransaction(countNotesOnFendles)
})
afterAll(() => db.close())

test.each([
  ['the library', null, { travel: 0, home: 3 }],
  ['another fendle', 'home', { garden: 1, kitchen: 3 }],
  ['a fendle that is nested in itself', 'hen', { egg: 1 }],
  ['a fendle without nested fendles', 'travel', {}],
])(
  'counts the notes at any depth in each fendle directly inside %s',
  async (_where, parentId, counts) => {
    const rows = await readOnce(db, childFendleCountsRead(parentId))
    expect(rows.map(({ id, noteCount }) => [id, noteCount])).toEqual(Object.entries(counts))
  },
)

test.each([
  ['shelf', { noteCount: 3, taskCount: 1 }],
  ['kitchen', { noteCount: 1, taskCount: 0 }],
  ['home', { noteCount: 0, taskCount: 0 }],
])('counts only the notes and tasks directly on %s', async (fendleId, counts) => {
  expect(await readOnce(db, fendleHoldingsRead(idFrom(fendleId)))).toEqual([counts])
})

test('reads the top-level fendles for the Home screen, with their last activity', async () => {
  expect(await readOnce(db, homeFendleStatsRead())).toEqual([
    {
      id: 'travel',
      name: 'travel',
      color: '#aabbcc',
      icon: 'T',
      noteCount: 0,
      lastActivityAt: null,
      areCounted: 1,
    },
    {
      id: 'home',
      name: 'home',
      color: null,
      icon: null,
      noteCount: 3,
      lastActivityAt: '2026-04-01T10:00:00.000000Z',
      areCounted: 1,
    },
  ])
})

test('only notes made after a fendle was last opened are new', async () => {
  const watched = [
    { fendleId: idFrom<FendleId>('home'), seenAt: '2026-03-01T10:00:00Z' },
    { fendleId: idFrom<FendleId>('garden'), seenAt: '2026-03-01T10:00:00Z' },
    { fendleId: idFrom<FendleId>('shelf'), seenAt: '2026-01-01T00:00:00Z' },
    { fendleId: idFrom<FendleId>('attic'), seenAt: '2026-01-01T00:00:00Z' },
  ]
  const rows = await readOnce(db, fendleDeltasRead(watched))
  expect(Object.fromEntries(rows.map(({ id, delta }) => [id, delta]))).toEqual({
    home: 1,
    garden: 0,
    shelf: 3,
    attic: 1,
  })
  expect(await readOnce(db, fendleDeltasRead([]))).toEqual([])
  expect(() => fendleDeltasRead([{ fendleId: idFrom('home'), seenAt: 'soon' }])).toThrow(
    'not a time',
  )
})

test('counts are outdated after a fendle has moved, but not after a note has changed', async () => {
  const areCounted = async () => {
    const rows = await readOnce(db, homeFendleStatsRead())
    return rows.every((fendle) => fendle.areCounted)
  }
  await db.execute(Sql`UPDATE items SET content = 'other words' WHERE id = 'note'`)
  expect(await areCounted()).toBe(true)
  await db.execute(Sql`UPDATE categories SET parent_id = 'travel' WHERE id = 'garden'`)
  expect(await areCounted()).toBe(false)
  await db.writeTransaction(countNotesOnFendles)
  expect(await areCounted()).toBe(true)
})

test('only fendles with notes and without nested fendles count as the most active', async () => {
  const rows = await readOnce(db, mostActiveFendlesRead(4))
  expect(rows.map(({ id, noteCount }) => [id, noteCount])).toEqual([
    ['garden', 1],
    ['shelf', 3],
  ])
})

test('a fendle without notes is in use if it is new or contains tasks or saved things', async () => {
  await addRows(db, fendles, [
    fendleRow({ id: 'chores' }),
    fendleRow({ id: 'kitchen chores', parent_id: 'chores' }),
    fendleRow({ id: 'dinners' }),
    fendleRow({ id: 'put away' }),
    fendleRow({ id: 'made today', created_at: '2026-07-01T10:00:00.000000Z' }),
  ])
  await addRows(db, notes, [noteRow({ id: 'sweep' })])
  await addRows(db, things, [thingRow({ id: 'sweep' }), thingRow({ id: 'soup', kind: 'recipe' })])
  await addRows(db, thingLinks, [linkRow('sweep', 'sweep', { anchor_text: 'sweep' })])
  await addRows(db, noteFilings, [
    filingRow('sweep', 'kitchen chores'),
    filingRow('archived', 'put away'),
  ])
  await addRows(db, thingFilings, [thingFilingRow('soup', 'dinners')])
  await db.writeTransaction(countNotesOnFendles)
  const rows = await readOnce(db, fendlesInUseRead('2026-07-01T00:00:00Z'))
  const inUse = ['chores', 'dinners', 'kitchen chores', 'made today']
  expect(rows.map(({ id }) => id).sort()).toEqual(inUse)
})
