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
import { countFendles } from './countFendles'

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
  await db.writeTransaction(countFendles)
})
afterAll(() => db.close())

async function counts(): Promise<Record<string, number>> {
  const rows = await db.getAll<{ fendle_id: string; notes: number }>(
    Sql`SELECT * FROM fendle_counts`,
  )
  return Object.fromEntries(rows.map(({ fendle_id, notes }) => [fendle_id, notes]))
}

const take = (sql: Sql) => () => db.execute(sql)

// Each case continues from the previous one.
test.each<[string, () => Promise<unknown>, Record<string, number>]>([
  ['none', async () => {}, { home: 1, kitchen: 1, shelf: 1, trips: 1 }],
  ['a new note', () => addRows(db, notes, [noteRow({ id: 'tea' })]), { home: 1, trips: 1 }],
  [
    'a note filed',
    () => addRows(db, noteFilings, [filingRow('tea', 'shelf')]),
    { home: 2, shelf: 2 },
  ],
  [
    'a note removed from a fendle',
    take(Sql`UPDATE item_categories SET deleted_at = '2026' WHERE id = 'milk/shelf'`),
    { home: 2, kitchen: 2, shelf: 1 },
  ],
  [
    'a note archived',
    take(Sql`UPDATE items SET status = 'archived' WHERE id = 'tea'`),
    { home: 1, kitchen: 1, shelf: 0 },
  ],
  [
    'a fendle moved',
    take(Sql`UPDATE categories SET parent_id = 'trips' WHERE id = 'kitchen'`),
    { home: 0, kitchen: 1, trips: 2 },
  ],
  [
    'a note turned into a task',
    async () => {
      await addRows(db, things, [thingRow({ id: 'task' })])
      await addRows(db, thingLinks, [linkRow('milk', 'task', { anchor_text: 'milk' })])
    },
    { kitchen: 0, trips: 1 },
  ],
  [
    'that task deleted',
    take(Sql`UPDATE entities SET deleted_at = '2026' WHERE id = 'task'`),
    { kitchen: 1, trips: 2 },
  ],
  [
    'a fendle deleted',
    () =>
      db.execute(Sql`UPDATE categories SET deleted_at = ${quoteText(GONE.deleted_at)}
    WHERE id = 'kitchen'`),
    { shelf: 0, trips: 1 },
  ],
])('updates the counts of fendles after a change: %s', async (_what, change, expected) => {
  await change()
  await db.writeTransaction(countFendles)
  const followed = await counts()
  expect(followed).toMatchObject(expected)

  await db.execute(Sql`DELETE FROM fendle_counts`)
  await db.writeTransaction(countFendles)
  expect(await counts()).toEqual(followed)
})
