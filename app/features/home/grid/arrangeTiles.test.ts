import { expect, test } from 'vitest'
import { arrangeTiles, rearrangementKey, takenTileWording } from './arrangeTiles'
import type { HomeSort } from './homeSorts'

const fendle = (name: string, itemCount: number, day: number | null) => ({
  id: name,
  name,
  itemCount,
  lastActivityAt: day === null ? null : `2026-03-0${day}T10:00:00.000000Z`,
})

test('puts the most recently changed fendle first, even if another one is fuller', () => {
  const fendles = [fendle('Never', 0, null), fendle('Full', 12, 1), fendle('New', 2, 4)]
  const { rows } = arrangeTiles(fendles, 'recent')
  // "Full" gets a whole row, so "Never" is next to "New".
  expect(rows.map(({ tiles }) => tiles.map(({ id }) => id))).toEqual([['New', 'Never'], ['Full']])
})

test('gives the twelve fullest fendles a tile, and says when one replaces another', () => {
  const letters = [...'nmlkjihgfedcba']
  const fendles = letters.map((name, index) => fendle(name, 40 - index, 1))
  const before = arrangeTiles(fendles, 'recent')
  expect(before.smaller).toEqual(['a', 'b'])
  expect(before.replacedTiles).toEqual([])

  const grown = fendles.map((one) => (one.id === 'a' ? { ...one, itemCount: 50 } : one))
  const after = arrangeTiles(grown, 'recent', before)
  expect(after.smaller).toEqual(['b', 'c'])
  const names = new Map(grown.map((one) => [one.id, one]))
  expect(after.replacedTiles.map((tile) => takenTileWording(tile, names))).toEqual([
    'a took a tile · c is in the list',
  ])
})

test.each<[HomeSort, string, string]>([
  ['mine', 'only moving one', 'moved'],
  ['az', 'only renaming one', 'renamed'],
  ['za', 'only renaming one', 'renamed'],
  ['recent', 'no change', ''],
  ['most-notes', 'no change', ''],
])('while tiles are sorted by "%s", %s rearranges them immediately', (sort, _change, reasons) => {
  const tiles = [fendle('A', 1, 1), fendle('B', 2, 2)]
  const changes = {
    moved: tiles.toReversed(),
    renamed: tiles.map((tile) => ({ ...tile, name: `${tile.name}!` })),
    fuller: tiles.map((tile) => ({ ...tile, itemCount: 9, lastActivityAt: null })),
  }
  const before = String(rearrangementKey(tiles, sort))
  const rearranging = Object.entries(changes).filter(
    ([, next]) => String(rearrangementKey(next, sort)) !== before,
  )
  expect(rearranging.map(([name]) => name).join()).toBe(reasons)
})
