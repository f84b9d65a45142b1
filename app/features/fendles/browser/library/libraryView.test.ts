import type { ShelfKind } from '@fendles/app/parts/things/shelfNouns'
import { expect, test } from 'vitest'
import { FIRST_LIBRARY_VIEW, type LibraryView, shelfRows } from './libraryView'

const counts = new Map<ShelfKind, number>([
  ['book', 12],
  ['task', 40],
])

test.each<[string, Partial<LibraryView>, string]>([
  ['the fullest shelves first by default', {}, 'Tasks Books Notes Recipes'],
  ['the smallest shelves first', { sort: 'fewest-notes' }, 'Notes Recipes Articles Places'],
  ['shelves from Z to A', { sort: 'za' }, 'Websites Tasks Recipes Products'],
  ['shelves that match a search, ignoring case and accents', { query: 'BÓOK' }, 'Books'],
  ['nothing if no shelf matches a search', { query: 'soup' }, ''],
])('lists %s', (_what, view, names) => {
  const rows = shelfRows(counts, { ...FIRST_LIBRARY_VIEW, ...view })
  expect(rows.slice(0, 4).map(({ name }) => name)).toEqual(names.split(' ').filter(Boolean))
})
