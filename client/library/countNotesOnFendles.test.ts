import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { thingLinks } from '@fendles/core/schema/noteTables'
import { quoteText, Sql } from '@fendles/core/schema/sql'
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
  thingRow,
} from '../database/testRows'
import { countNotesOnFendles } from './countNotesOnFendles'

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
    fendleRow({ id: 'shelf', parent_id: 'kitchen' }),
    fendleRow({ id: 'trips' }),
  ])
  await addRows(db, notes, [noteRow({ id: 'milk' }), noteRow({ id: 'map' })])
  await addRows(db, noteFilings, [
    filingRow('milk', 'shelf'),
    filingRow('milk', 'kitchen'),
    filingRow('map', 'trips'),
  ])
  await db.writeTransaction(countNotesOnFendles)
})
afterAll(() => db.close())

async function counts(): Promise<Record<string, number>> {
  const rows = await db.getAll<{ fendle_id: string; notes: number }>(
    Sql`SELECT * FROM fendle_counts`,
  )
  return Object.fromEntries(rows.map(({ fendle_id, notes }) => [fendle_id, notes]))
}

const run = (sql: Sql) => () => db.execute(sql)

// Each case continues from the previous one.
test.each<[string, () => Promise<unknown>, Record<string, number>]>([
  ['nothing has changed', async () => {}, { home: 1, kitchen: 1, shelf: 1, trips: 1 }],
  ['a note is added', () => addRows(db, notes, [noteRow({ id: 'tea' })]), { home: 1, trips: 1 }],
  [
    'a note is filed',
    () => addRows(db, noteFilings, [filingRow('tea', 'shelf')]),
    { home: 2, shelf: 2 },
  ],
  [
    'a note is removed from a fendle',
    run(Sql`UPDATE item_categories SET deleted_at = '2026' WHERE id = 'milk/shelf'`),
    { home: 2, kitchen: 2, shelf: 1 },
  ],
  [
    'a note is archived',
    run(Sql`UPDATE items SET status = 'archived' WHERE id = 'tea'`),
    { home: 1, kitchen: 1, shelf: 0 },
  ],
  [
    'a fendle is moved',
    run(Sql`UPDATE categories SET parent_id = 'trips' WHERE id = 'kitchen'`),
    { home: 0, kitchen: 1, trips: 2 },
  ],
  [
    'a note becomes a task',
    async () => {
      await addRows(db, things, [thingRow({ id: 'task' })])
      await addRows(db, thingLinks, [linkRow('milk', 'task', { anchor_text: 'milk' })])
    },
    { kitchen: 0, trips: 1 },
  ],
  [
    'the task of a note is deleted',
    run(Sql`UPDATE entities SET deleted_at = '2026' WHERE id = 'task'`),
    { kitchen: 1, trips: 2 },
  ],
  [
    'a fendle is deleted',
    () =>
      db.execute(Sql`UPDATE categories SET deleted_at = ${quoteText(GONE.deleted_at)}
    WHERE id = 'kitchen'`),
    { shelf: 0, trips: 1 },
  ],
])('note counts of fendles are correct when %s', async (_what, change, expected) => {
  await change()
  await db.writeTransaction(countNotesOnFendles)
  const updated = await counts()
  expect(updated).toMatchObject(expected)

  // Counting everything again gives the same result.
  await db.execute(Sql`DELETE FROM fendle_counts`)
  await db.writeTransaction(countNotesOnFendles)
  expect(await counts()).toEqual(updated)
})
