import { FENDLES_INSIDE_SQL } from '@fendles/core/fendles/notesOnFendles'
import { idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { pairId } from '@fendles/core/schema/pairId'
import { shared_fendle_copies } from '@fendles/core/schema/sharingTables'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { hasOpenTaskSql } from '@fendles/core/tasks/taskConditions'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../../database/testLibrary'
import { addRows, fendleRow, GONE, noteRow, rowTimes, thingRow } from '../../database/testRows'
import { filingProgressOf, noteFilingProgressRead } from '../fendles/filingProgress'
import { readOnce } from '../makeRead'
import { mappedNotes, mappedNotesRead } from '../places/placesOnMap'
import { firstFendleSql, NOTE_PREVIEW_COLUMNS_SQL } from './noteColumns'
import { isCountableNoteSql, isOnNoFendleSql } from './noteConditions'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, notes, [
    noteRow({ id: 'plain', content: 'x'.repeat(10_000) }),
    noteRow({ id: 'filed', place_label: 'Oslo' }),
    noteRow({ id: 'filed on a deleted fendle' }),
    noteRow({ id: 'archived', status: 'archived' }),
    noteRow({ id: 'deleted', ...GONE }),
    noteRow({ id: 'child', parent_item_id: 'plain' }),
    noteRow({ id: 'typed task', content: ' buy milk\n' }),
  ])
  await addRows(db, fendles, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
    fendleRow({ id: 'attic', parent_id: 'home', ...GONE }),
    fendleRow({ id: 'trunk', parent_id: 'attic' }),
    fendleRow({ id: 'egg', parent_id: 'hen' }),
    fendleRow({ id: 'hen', parent_id: 'egg' }),
  ])
  await addRows(db, shared_fendle_copies, [
    { id: 'theirs', fendle_id: 'theirs' },
    { id: 'their cellar', fendle_id: 'their cellar', parent_id: 'theirs' },
  ])
  const filings = [
    ['filed', 'kitchen', '2026-01-03'],
    ['filed', 'home', '2026-01-04'],
    ['filed', 'attic', '2026-01-02'],
    ['filed on a deleted fendle', 'attic', '2026-01-02'],
  ] as const
  await addRows(
    db,
    noteFilings,
    filings.map(([item_id, category_id, created_at]) => ({
      id: pairId(item_id, category_id),
      item_id,
      category_id,
      updated_at: created_at,
      created_at,
    })),
  )
  await addRows(db, things, [thingRow({ id: 'milk' }), thingRow({ id: 'done', state: 'done' })])
  await addRows(db, thingLinks, [
    { id: 'a', item_id: 'typed task', entity_id: 'milk', anchor_text: 'buy milk', ...rowTimes },
    { id: 'b', item_id: 'plain', entity_id: 'done', ...rowTimes },
  ])
})
afterAll(() => db.close())

test.each([
  [
    'current notes, except subnotes and notes that are only a task',
    isCountableNoteSql(Sql`i`),
    ['filed', 'filed on a deleted fendle', 'plain'],
  ],
  [
    'notes on no fendle',
    isOnNoFendleSql(Sql`i`),
    ['archived', 'child', 'deleted', 'filed on a deleted fendle', 'plain', 'typed task'],
  ],
  ['notes with an open task', hasOpenTaskSql(Sql`i`), ['typed task']],
])('finds %s', async (_name, condition, ids) => {
  const sql = Sql`SELECT i.id FROM items i WHERE ${condition} ORDER BY i.id`
  expect((await db.getAll<{ id: string }>(sql)).map(({ id }) => id)).toEqual(ids)
})

test('a note in a list has the beginning of its text and the first undeleted fendle it was filed on', async () => {
  const sql = Sql`SELECT ${NOTE_PREVIEW_COLUMNS_SQL}, ${firstFendleSql(Sql`i`)} AS firstFendleId
    FROM items i WHERE id IN ('plain', 'filed') ORDER BY id`
  const [filed, plain] = await db.getAll<{ content: string; firstFendleId: string }>(sql)
  expect(filed?.firstFendleId).toBe('kitchen')
  expect(plain).toMatchObject({ firstFendleId: null, content: 'x'.repeat(4000) })
  expect(plain).not.toHaveProperty('import_id')
})

test('the map gets the fendles of a note in the order it was filed on them', async () => {
  const [note] = mappedNotes(await readOnce(db, mappedNotesRead()))
  expect(note?.fendles).toEqual([{ fendleId: 'kitchen' }, { fendleId: 'home' }])
})

test.each([
  ['home', ['home', 'kitchen']],
  ['attic', ['attic', 'trunk']],
  ['egg', ['egg', 'hen']],
  ['theirs', ['their cellar', 'theirs']],
])('finds the fendle "%s" and all fendles nested in it', async (root, ids) => {
  const sql = Sql`WITH RECURSIVE ${FENDLES_INSIDE_SQL} SELECT id FROM inside ORDER BY id`
  expect((await db.getAll<{ id: string }>(sql, [root])).map(({ id }) => id)).toEqual(ids)
})

test.each([
  ['filed', ['kitchen', 'home']],
  ['filed on a deleted fendle', []],
  ['missing', undefined],
])('reads the fendles of the note "%s"', async (id, fendleNames) => {
  const progress = filingProgressOf(await readOnce(db, noteFilingProgressRead(idFrom(id))))
  expect(progress?.fendles.map(({ name }) => name)).toEqual(fendleNames)
})
