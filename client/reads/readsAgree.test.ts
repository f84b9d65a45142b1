import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { fendles, noteFilings } from '@fendles/core/schema/fendleTables'
import { notes } from '@fendles/core/schema/notes'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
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
import { countNotesOnFendles } from '../library/countNotesOnFendles'
import {
  childFendleCountsRead,
  fendleDeltasRead,
  homeFendleStatsRead,
} from './fendles/fendleCounts'
import { readOnce } from './makeRead'
import { firstNoteRowsRead } from './notes/noteLists'

// Several queries count the notes on a fendle for different screens. All of them must count exactly the notes that the
// fendle's page lists. The test library has a note for every combination of the values below, and each note's id names
// its combination.

const STATES = { open: {}, done: { status: 'done' }, archived: { status: 'archived' } }
const VARIANTS = { top: {}, deleted: GONE, part: { parent_item_id: 'another note' } }
const CONTENTS = [
  'words',
  'recipe',
  'found recipe',
  'article_paper',
  'new page',
  'task',
  'only task',
]
const FENDLES = [[], ['kitchen'], ['kitchen', 'home', 'travel'], ['attic'], ['trunk']]

const ALL = 10_000
let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  await addRows(db, fendles, [
    fendleRow({ id: 'home' }),
    fendleRow({ id: 'travel' }),
    fendleRow({ id: 'kitchen', parent_id: 'home' }),
    fendleRow({ id: 'attic', parent_id: 'home', ...GONE }),
    fendleRow({ id: 'trunk', parent_id: 'attic' }),
  ])
  const cases = Object.entries(STATES).flatMap(([state, status]) =>
    Object.entries(VARIANTS).flatMap(([variant, values]) =>
      CONTENTS.flatMap((content) =>
        FENDLES.map((fendles) => {
          const id = [state, variant, content, ...fendles].join(', ')
          const source_url = content === 'new page' ? 'https://example.org' : null
          return { row: noteRow({ id, source_url, ...status, ...values }), content, fendles }
        }),
      ),
    ),
  )
  await addRows(
    db,
    notes,
    cases.map(({ row }) => row),
  )
  await addRows(
    db,
    noteFilings,
    cases.flatMap(({ row, fendles }) => fendles.map((fendle) => filingRow(row.id, fendle))),
  )
  await addRows(db, things, [
    thingRow({ id: 'recipe', kind: 'recipe' }),
    thingRow({ id: 'article_paper', kind: 'article_paper' }),
    thingRow({ id: 'task' }),
    thingRow({ id: 'only task' }),
  ])
  const links = cases.filter(
    ({ content }) => !['words', 'found recipe', 'new page'].includes(content),
  )
  await addRows(
    db,
    thingLinks,
    links.map(({ row: { id }, content }) =>
      linkRow(id, content, { anchor_text: content === 'only task' ? id : null }),
    ),
  )
  const found = cases.filter(({ content }) => content === 'found recipe')
  await addRows(
    db,
    named_things,
    found.map(({ row: { id } }) => ({
      id,
      item_id: id,
      kind: 'recipe',
      status: 'none',
      ...rowTimes,
    })),
  )
  await db.writeTransaction(countNotesOnFendles)
})
afterAll(() => db.close())

test.each(['home', 'travel', 'kitchen'])('counts all notes listed on %s', async (id) => {
  const fendleId = idFrom<FendleId>(id)
  const list = { kind: 'fendle', scope: { fendleId, onlyHere: false } } as const
  const { length: count } = await readOnce(db, firstNoteRowsRead(list, ALL))
  expect(count).toBeGreaterThan(0)

  const isTop = fendleId !== 'kitchen'
  const siblings = await readOnce(db, childFendleCountsRead(isTop ? null : 'home'))
  expect(siblings).toContainEqual(expect.objectContaining({ id: fendleId, noteCount: count }))
  const sinceEver = [{ fendleId: idFrom<FendleId>(fendleId), seenAt: '2000-01-01T00:00:00Z' }]
  expect(await readOnce(db, fendleDeltasRead(sinceEver))).toEqual([{ id: fendleId, delta: count }])
  if (isTop) {
    const stats = await readOnce(db, homeFendleStatsRead())
    expect(stats).toContainEqual(expect.objectContaining({ id: fendleId, noteCount: count }))
  }
})
