import { expect, test } from 'vitest'
import { type HomeSort, readHomeSort, sortTiles, writeHomeSort } from './homeSorts'

const tile = (name: string, itemCount: number, lastActivityAt: string | null) => ({
  id: name,
  name,
  itemCount,
  lastActivityAt,
})
const tiles = [tile('Unused', 0, null), tile('Old', 9, '2026-03-01'), tile('New', 4, '2026-03-04')]

test.each<[HomeSort, string]>([
  ['recent', 'New Old Unused'],
  // The least recently changed come first. A fendle without any activity may be new, so it is last.
  ['quiet', 'Old New Unused'],
  ['most-notes', 'Old New Unused'],
  ['fewest-notes', 'Unused New Old'],
  ['az', 'New Old Unused'],
  ['za', 'Unused Old New'],
  ['mine', 'Unused Old New'],
])('sorts by %s, even after a restart', (sort, order) => {
  const restored = readHomeSort(writeHomeSort(sort), 'fendles')
  expect(sortTiles(tiles, restored).map(({ name }) => name)).toEqual(order.split(' '))
})

test.each([
  ['missing', null],
  ['only available for fendles', writeHomeSort('mine')],
  ['from another version of the app', '{"v":2,"option":"name_az","reversed":false}'],
])('sorts the library by latest changes if the stored order is %s', (_case, stored) => {
  expect(readHomeSort(stored, 'library')).toBe('recent')
})
