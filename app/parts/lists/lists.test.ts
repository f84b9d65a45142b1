import { buildFendleTree } from '@fendles/core/fendles/fendleTree'
import { type FendleId, idFrom } from '@fendles/core/ids/recordId'
import { expect, test } from 'vitest'
import { activePicks, filterToRemove } from './activeFilters'
import { arrangeRows, isHeading } from './arrangeRows'
import { bandParts } from './bandParts'
import { NO_VALUE } from './fieldValues'
import { filterRows, liveFilters, togglePick } from './filterRows'
import { type FilterSection, filterSections } from './filterSections'
import type { ListContext, ListFilters, ListSort, ListTable } from './listTable'
import { readListView, writeListView } from './listViewText'
import { isTileLine, tileLines } from './tileLines'

type Book = {
  id: string
  title: string
  fendleIds: FendleId[]
  genres: string[]
  authors: string[]
  savedAt: string | null
  pages: number | null
}

const books: ListTable<Book> = {
  name: 'books',
  noun: 'book',
  sortedBy: 'saved',
  groups: ['fendle', 'saved', 'genre'],
  fields: [
    {
      id: 'fendle',
      kind: 'fendles',
      label: 'Fendle',
      sort: 'Fendle',
      valuesOf: (b) => b.fendleIds,
    },
    { id: 'genre', kind: 'options', label: 'Genre', valuesOf: (b) => b.genres },
    { id: 'author', kind: 'words', label: 'Author', valuesOf: (b) => b.authors },
    { id: 'saved', kind: 'time', label: 'Saved', sort: 'Newest', valueOf: (b) => b.savedAt },
    { id: 'title', kind: 'name', label: 'Title', sort: 'Title', valueOf: (b) => b.title },
    { id: 'pages', kind: 'number', label: 'Pages', sort: 'Pages', valueOf: (b) => b.pages },
  ],
}

const fendle = (id: string, name: string, parentId: string | null) => ({
  id: idFrom<FendleId>(id),
  name,
  parentId: parentId === null ? null : idFrom(parentId),
  color: null,
})
const context: ListContext = {
  fendles: buildFendleTree([
    fendle('home', 'Home', null),
    fendle('garden', 'Garden', 'home'),
    fendle('seeds', 'Seeds', 'garden'),
    fendle('art', 'art', null),
  ]),
  // A Wednesday. In Berlin the day begins two hours before it does in UTC.
  now: new Date('2026-07-01T10:00:00Z'),
  zone: 'Europe/Berlin',
}

const book = (id: string, facts: Partial<Book> = {}): Book => ({
  id,
  title: id,
  fendleIds: [],
  genres: [],
  authors: [],
  savedAt: null,
  pages: null,
  ...facts,
})
const rows = [
  book('a', {
    title: 'Trip 10',
    fendleIds: [idFrom('seeds'), idFrom('garden')],
    genres: ['Crime', 'Funny'],
    pages: 1000,
  }),
  book('b', { title: 'trip 2', fendleIds: [idFrom('home')], authors: ['Émile Zola', 'Eva Berg'] }),
  book('c', { title: 'École', fendleIds: [idFrom('art')], savedAt: '2026-06-30T22:00:00.000000Z' }),
  book('d', {
    pages: 90,
    title: 'Ant',
    genres: ['Crime'],
    authors: ['Eva Berg'],
    savedAt: '2026-06-29T10:00:00.000000Z',
  }),
  book('e', { title: 'Bee', fendleIds: [idFrom('gone')], savedAt: '2026-06-28T21:59:59.999999Z' }),
]
const list = (filters: ListFilters) => ({ table: books, filters, context })
const ids = (found: readonly { id: string }[]) => found.map(({ id }) => id).join('')

test.each<[string, ListFilters, string]>([
  ['nothing', {}, 'abcde'],
  ['a fendle and everything nested in it', { fendle: ['home'] }, 'ab'],
  ['either of two fendles', { fendle: ['seeds', 'art'] }, 'ac'],
  ['a genre', { genre: ['Crime'] }, 'ad'],
  ['a genre or the lack of one', { genre: ['Funny', NO_VALUE] }, 'abce'],
  ['all typed words, whatever their case and accents', { author: ['emile', 'BERG'] }, 'b'],
  ['today, in the person’s time zone', { saved: ['today'] }, 'c'],
  ['this week, which began on Monday', { saved: ['this_week'] }, 'cd'],
  ['this month', { saved: ['this_month'] }, 'c'],
  ['several fields at once', { fendle: ['home'], genre: ['Crime'] }, 'a'],
])('filters by %s', (_by, filters, found) => {
  expect(ids(filterRows(rows, list(filters)))).toBe(found)
})

test('ignores filter values that no longer exist', () => {
  const filters = { fendle: ['gone', 'art'], saved: ['last_year'], colour: ['red'], title: ['x'] }
  expect(liveFilters(list(filters))).toEqual({ fendle: ['art'] })
})

test('filters by one period of time at most, but by any number of genres', () => {
  const [, genre, , saved] = books.fields
  if (!genre || !saved) throw new Error('Books should have both fields.')
  const one = togglePick(togglePick({}, genre, 'Crime'), saved, 'today')
  const two = togglePick(togglePick(one, genre, 'Funny'), saved, 'this_week')
  expect(two).toEqual({ genre: ['Crime', 'Funny'], saved: ['this_week'] })
  expect(togglePick(two, saved, 'this_week').saved).toEqual([])
})

test.each<[string, ListSort, string]>([
  ['newest first, undated last', { by: 'saved', reversed: false }, 'cdeab'],
  ['oldest first, undated still last', { by: 'saved', reversed: true }, 'edcab'],
  ['title, with 2 before 10', { by: 'title', reversed: false }, 'decba'],
  ['pages, the fewest first', { by: 'pages', reversed: false }, 'dabce'],
  ['top-level fendle from A to Z, unfiled last', { by: 'fendle', reversed: false }, 'cabde'],
  ['top-level fendle from Z to A, unfiled last', { by: 'fendle', reversed: true }, 'abcde'],
])('sorts by %s', (_by, sort, order) => {
  expect(
    ids(arrangeRows(rows, { table: books, view: { sort, group: null }, context }) as Book[]),
  ).toBe(order)
})

test.each([
  ['fendle', 'art: c | Home: ab | Unfiled: de'],
  ['saved', 'Today: c | This week: d | Earlier: e | No date: ab'],
  ['genre', 'Crime: ad | No genre: bce'],
])('groups by %s', (group, groups) => {
  const view = { sort: { by: 'none', reversed: false }, group }
  const words = arrangeRows(rows, { table: books, view, context })
    .map((item) => (isHeading(item) ? ` | ${item.heading}: ` : item.id))
    .join('')
  expect(words.slice(3)).toBe(groups)
})

function counts(section: FilterSection | undefined): string {
  if (section?.kind !== 'options') return ''
  return section.options.map(({ label, count }) => `${label} ${count}`).join(', ')
}

test('counts the items that each option would show, and hides fields whose options can’t narrow the list', () => {
  const sections = filterSections(rows, list({ fendle: ['home'], genre: ['Crime'] }))
  const byId = new Map(sections.map((section) => [section.id, section]))
  expect(counts(byId.get('genre'))).toBe('Crime 1, Funny 1, No genre 1')
  expect(counts(byId.get('saved'))).toBe('Today 0, This week 0, This month 0')
  expect(byId.get('fendle')).toMatchObject({
    roots: [
      {
        id: 'home',
        count: 1,
        selected: true,
        children: [{ id: 'garden', count: 1, children: [{ id: 'seeds', count: 1 }] }],
      },
      { id: 'art', count: 0 },
    ],
  })
  const alike = [book('x'), book('y')]
  expect(filterSections(alike, list({})).map(({ id }) => id)).toEqual(['author'])
})

test('shows the values of option fields above the list, and a button for fendles', () => {
  const inBand = (id: string) => id === 'fendle' || id === 'genre'
  const fields = books.fields.map((field) => ({
    ...field,
    ...(inBand(field.id) && { inBand: true }),
  }))
  const table = { ...books, fields } as ListTable<Book>
  const above = (shown: readonly Book[], filters: ListFilters = {}) =>
    bandParts(shown, { table, filters, context }).map((part) =>
      part.kind === 'door'
        ? part.field.label
        : part.options.map(({ label, picked }) => (picked ? `[${label}]` : label)).join(),
    )
  expect(above(rows)).toEqual(['Fendle', 'Crime,Funny,No genre'])
  // With only one book, there is nothing to choose.
  const one = rows.slice(0, 1)
  expect(above(one)).toEqual([])
  // A selected genre stays visible. Selected fendles have their own chips, so they need no button.
  expect(above(one, { fendle: ['art'], genre: ['Poems'] })).toEqual(['Crime,Funny,[Poems]'])
})

test('suggests which filter to remove if nothing matches', () => {
  const filters = { fendle: ['art'], genre: ['Crime'], saved: ['this_week'] }
  expect(activePicks(books, filters, context).map(({ label }) => label)).toEqual([
    'art',
    'Crime',
    'Saved this week',
  ])
  // Removing either the fendle filter or the genre filter would show one book, so the first of the two is suggested.
  expect(filterToRemove(rows, list(filters))).toMatchObject({ pick: { label: 'art' }, count: 1 })
  expect(filterToRemove(rows, list({ genre: ['Poems'] }))).toBeNull()
})

test.each([
  ['nothing', null],
  ['incomplete JSON', '{"sort":'],
  [
    'a sort order that no longer exists',
    '{"sort":{"by":"author","reversed":true},"group":"title","filters":{}}',
  ],
])('shows the default list if %s was stored', (_what, text) => {
  expect(readListView(text, books)).toEqual({
    sort: { by: 'saved', reversed: false },
    group: null,
    filters: {},
  })
})

test('keeps sorting and grouping after the app restarts, but not filters', () => {
  const view = {
    sort: { by: 'saved', reversed: true },
    group: 'genre',
    filters: { genre: ['tea'] },
  }
  const stored = writeListView(view)
  expect(readListView(stored, books)).toEqual(view)
  const fromBefore = JSON.stringify({ ...JSON.parse(stored), run: 'an earlier run' })
  expect(readListView(fromBefore, books)).toEqual({ ...view, filters: {} })
})

test('fills each line with tiles, and begins a new line for each group', () => {
  const heading = (name: string) => ({ heading: name, id: name })
  const items = [
    heading('A'),
    ...['1', '2', '3', '4'].map((id) => ({ id })),
    heading('B'),
    { id: '5' },
  ]
  const lines = tileLines(items, 3).map((line) =>
    isTileLine(line) ? [line.index, ...line.tiles.map(({ id }) => id)] : line.id,
  )
  expect(lines).toEqual(['A', [1, '1', '2', '3'], [4, '4'], 'B', [6, '5']])
})
