import type { ShelfKind } from '@fendles/app/parts/things/shelfNouns'
import { expect, test } from 'vitest'
import { FIRST_LIBRARY_VIEW, type LibraryView, shelfRows } from './libraryView'

const counts = new Map<ShelfKind, number>([
  ['book', 12],
  ['task', 40],
])

test.each<[Partial<LibraryView>, string]>([
  [{}, 'Tasks Books Notes Recipes'],
  [{ sort: 'fewest-notes' }, 'Notes Recipes Articles Places'],
  [{ sort: 'za' }, 'Websites Tasks Recipes Products'],
  [{ query: 'BÓOK' }, 'Books'],
  [{ query: 'soup' }, ''],
])('with %j, the first shelves are %s', (view, names) => {
  const rows = shelfRows(counts, { ...FIRST_LIBRARY_VIEW, ...view })
  expect(rows.slice(0, 4).map(({ name }) => name)).toEqual(names.split(' ').filter(Boolean))
})
