import { expect, test } from 'vitest'
import { chooseTiles } from './chooseTiles'

const COUNTS = [50, 40, 30, 20, 18, 16, 14, 12, 10, 8, 6, 4, 3, 2]
const fendles = COUNTS.map((itemCount, index) => ({
  id: 'abcdefghijklmn'.charAt(index),
  itemCount,
}))

test.each([
  ['there were no tiles', '', false, 'abcdefghijkl', []],
  ['the fullest fendles already have tiles', 'abcdefghijkl', false, 'abcdefghijkl', []],
  // k (6 notes) replaces n (2 notes). l (4 notes) doesn't replace m (3 notes), because 4 is less than 1.5 × 3.
  ['another fendle is clearly fuller', 'abcdefghijmn', false, 'abcdefghijkm', ['k from n']],
  ['the person arranged the tiles', 'abcdefghijmn', true, 'abcdefghijmn', []],
  ['a fendle with a tile was deleted', 'xabcdefghijm', true, 'abcdefghijkm', []],
])('chooses the tiles when %s', (_case, tiles, areFixed, expected, moves) => {
  const { chosen, replacedTiles } = chooseTiles(fendles, { tiles: [...tiles], areFixed })
  expect([...chosen].sort().join('')).toBe(expected)
  expect(replacedTiles.map(({ by, from }) => `${by} from ${from}`)).toEqual(moves)
})

test('if several tiles have the fewest notes, replaces the one whose id comes first', () => {
  const equal = fendles.map(({ id }) => ({ id, itemCount: id === 'n' ? 9 : 2 }))
  const { replacedTiles } = chooseTiles(equal, { tiles: [...'abcdefghijkl'], areFixed: false })
  expect(replacedTiles).toEqual([{ by: 'n', from: 'a' }])
})

test('adds tiles until there are twelve, and never replaces one empty fendle with another', () => {
  const few = fendles.slice(0, 12)
  expect(chooseTiles(few, { tiles: ['a'], areFixed: false }).chosen.size).toBe(12)
  const empty = fendles.map(({ id }) => ({ id, itemCount: 0 }))
  const { chosen, replacedTiles } = chooseTiles(empty, {
    tiles: [...'cdefghijklmn'],
    areFixed: false,
  })
  expect([...chosen].sort().join('')).toBe('cdefghijklmn')
  expect(replacedTiles).toEqual([])
})
