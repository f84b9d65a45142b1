import { idFrom } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { named_things, thingLinks } from '@fendles/core/schema/noteTables'
import type { NewRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { openTestLibrary, type TestLibrary } from '../database/testLibrary'
import { addRows, GONE, noteRow, rowTimes, thingRow } from '../database/testRows'
import {
  articlesPopulationSql,
  doneNoteResidueSql,
  kindExpressionText,
  notesPopulationSql,
  recipeRowsSelect,
  recipesPopulationSql,
  typedTaskNoteResidueSql,
} from './kindPredicates'

const PAGE = { source_url: 'https://example.org' }
const PLACE = { lat: 1, lng: 2 }
const FOUND = { kind: 'recipe', status: 'none' }

type Case = {
  kind: 'recipe' | 'article_paper' | 'note'
  note?: Partial<NewRow<typeof notes>>
  links?: string[]
  found?: Partial<NewRow<typeof named_things>>
  /** In the lists of its kind, unless the case says where else it is. */
  listed?: false | 'done' | 'task'
}

const cases: Record<string, Case> = {
  'a recipe and an article at a place': {
    kind: 'recipe',
    note: PLACE,
    links: ['recipe', 'article_paper'],
  },
  'a deleted recipe': { kind: 'note', links: ['gone recipe'] },
  'a found recipe': { kind: 'recipe', found: FOUND },
  'a found recipe that was removed': { kind: 'note', found: { ...FOUND, verdict: 'removed' } },
  'a found recipe with a match': { kind: 'note', found: { ...FOUND, status: 'found' } },
  'a page still being read': {
    kind: 'article_paper',
    note: { ...PAGE, classification_status: 'processing' },
  },
  'a website still being read': { kind: 'note', note: PAGE, links: ['website'] },
  'a page that was read': { kind: 'note', note: { ...PAGE, classification_status: 'classified' } },
  'an article': { kind: 'article_paper', links: ['article_paper'] },
  'an article at a place': { kind: 'note', note: PLACE, links: ['article_paper'] },
  'a done note': { kind: 'note', note: { status: 'done' }, listed: 'done' },
  'a done recipe': { kind: 'recipe', note: { status: 'done' }, links: ['recipe'] },
  'an archived recipe': {
    kind: 'recipe',
    note: { status: 'archived' },
    links: ['recipe'],
    listed: false,
  },
  'a child note': { kind: 'note', note: { parent_item_id: idFrom('an article') }, listed: false },
  task: { kind: 'note', links: ['task'], listed: 'task' },
}

let db: TestLibrary

beforeAll(async () => {
  db = await openTestLibrary()
  const kinds = ['recipe', 'article_paper', 'website', 'task']
  await addRows(db, things, [
    ...kinds.map((kind) => thingRow({ id: kind, kind })),
    thingRow({ id: 'gone recipe', kind: 'recipe', ...GONE }),
  ])
  const all = Object.entries(cases)
  await addRows(
    db,
    notes,
    all.map(([id, { note }], n) =>
      noteRow({ id, created_at: `2026-01-${String(n + 10)}`, ...note }),
    ),
  )
  await addRows(
    db,
    thingLinks,
    all.flatMap(([item_id, { links = [] }]) =>
      links.map((entity_id) => ({
        id: `${item_id}/${entity_id}`,
        item_id,
        entity_id,
        anchor_text: entity_id,
        ...rowTimes,
      })),
    ),
  )
  await addRows(
    db,
    named_things,
    all.flatMap(([item_id, { found }]) =>
      found ? [{ id: `found in ${item_id}`, item_id, ...rowTimes, ...found }] : [],
    ),
  )
})
afterAll(() => db.close())

test('every note has its kind and stands in the right lists', async () => {
  const rows = await db.getAll<{ id: string; kind: string; listed: string }>(
    Sql`SELECT i.id, ${kindExpressionText(Sql`i`)} AS kind, concat_ws(' ',
      iif(${recipesPopulationSql(Sql`i`)}, 'recipe', NULL),
      iif(${articlesPopulationSql(Sql`i`)}, 'article_paper', NULL),
      iif(${notesPopulationSql(Sql`i`)}, 'note', NULL),
      iif(${doneNoteResidueSql(Sql`i`)}, 'done', NULL),
      iif(${typedTaskNoteResidueSql(Sql`i`)}, 'task', NULL)) AS listed
    FROM items i`,
  )
  const found = Object.fromEntries(rows.map(({ id, kind, listed }) => [id, `${kind}: ${listed}`]))
  const expected = Object.entries(cases).map(([id, { kind, listed = kind }]) => [
    id,
    `${kind}: ${listed || ''}`,
  ])
  expect(found).toEqual(Object.fromEntries(expected))
})

test('a recipe has one row, on the earliest note that shows it', async () => {
  const rows = () => db.getAll(Sql`SELECT * FROM (${recipeRowsSelect()}) ORDER BY entity_id`)
  const found = {
    item_id: 'a found recipe',
    entity_id: null,
    named_thing_id: 'found in a found recipe',
  }
  const recipe = { entity_id: 'recipe', named_thing_id: null }
  expect(await rows()).toEqual([
    found,
    { ...recipe, item_id: 'a recipe and an article at a place' },
  ])
  await db.execute(Sql`UPDATE items SET status = 'archived' WHERE id LIKE 'a recipe%'`)
  expect(await rows()).toEqual([found, { ...recipe, item_id: 'a done recipe' }])
})
