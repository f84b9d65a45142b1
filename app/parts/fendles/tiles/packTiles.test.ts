import { span } from '@fendles/design/grid'
import { expect, test } from 'vitest'
import { fendleTileSize, packTiles } from './packTiles'

const tiles = (counts: Record<string, number>) =>
  Object.entries(counts).map(([id, itemCount]) => ({
    id,
    itemCount,
    size: fendleTileSize(itemCount),
  }))

/** Each row as text: the id and width of its tiles, then its height. */
const drawn = (counts: Record<string, number>) =>
  packTiles(tiles(counts)).map(
    ({ minHeight, tiles: row }) =>
      `${row.map((tile) => tile.id + tile.span).join(' ')} ${minHeight}`,
  )

test.each([
  ['no tiles', {}, []],
  ['one small tile', { a: 9 }, ['a6 64']],
  ['one medium tile', { a: 10 }, ['a6 137']],
  ['two equally full fendles, the first id in the wider tile', { b: 3, a: 3 }, ['a4 b2 64']],
  [
    'tiles sorted by size, with wide tiles alternately on the right and left',
    { a: 70, b: 30, c: 12, d: 5, e: 1 },
    ['a6 210', 'c2 b4 137', 'd4 e2 64'],
  ],
  [
    'tiles in the given order, except that c moves up next to a',
    { a: 5, b: 70, c: 1, d: 30, e: 12 },
    ['a4 c2 64', 'b6 210', 'd4 e2 137'],
  ],
  ['an even number of tiles', { a: 60, b: 30, c: 12, d: 5 }, ['a4 c2 210', 'd2 b4 137']],
])('packs %s', (_case, counts, rows) => {
  expect(drawn(counts)).toEqual(rows)
})

test('fendles with more notes never get smaller tiles', () => {
  const counts = [61, 40, 33, 25, 24, 12, 11, 9, 7, 5, 2, 0]
  for (let size = 1; size <= counts.length; size++) {
    const some = counts.slice(0, size)
    const areas = packTiles(tiles(Object.fromEntries(some.map((count) => [`n${count}`, count]))))
      .flatMap(({ minHeight, tiles: row }) =>
        row.map((tile) => ({ id: tile.id, area: span(tile.span) * minHeight })),
      )
      .sort((a, b) => Number(b.id.slice(1)) - Number(a.id.slice(1)))
      .map(({ area }) => area)
    expect(areas).toEqual(areas.toSorted((a, b) => b - a))
  }
})

test.each([
  [30, 'M', 'L'],
  [23, 'L', 'L'],
  [22, 'L', 'M'],
  [9, 'M', 'M'],
  [8, 'M', 'S'],
  [3, 'L', 'S'],
] as const)('with %i notes, a tile that had size %s gets size %s', (itemCount, before, size) => {
  expect(fendleTileSize(itemCount, before)).toBe(size)
})
