import { expect, test } from 'vitest'
import { anchorize, type BlockAnchorState, resolveBlockAnchor } from './blockAnchor'

const note = 'Buy tea\nCall Ann'
const tea = anchorize(note, 4, 7)

test.each<[string, string, BlockAnchorState, number]>([
  ['in unchanged text', note, 'live', 4],
  ['if the words after it have changed', 'Buy tea and milk', 'live', 4],
  ['if text was added before it', 'Today\nBuy tea', 'moved', 10],
  ['at the nearest place, if its words occur twice', 'A tea. Or another tea', 'moved', 2],
  ['at a whole word rather than inside a longer one', 'Two steaks, one tea', 'moved', 16],
  ['inside a longer word, if there is no other match', 'Teatime: teatime', 'moved', 9],
  ['at its old offset, if its words were deleted', 'Buy coffee', 'drifted', 4],
])('finds an anchor %s', (_case, text, state, start) => {
  expect(resolveBlockAnchor(text, tea)).toEqual({ state, start, end: start + 3, text: 'tea' })
})

test('resolves an empty anchor to an empty range', () => {
  const empty = anchorize(note, 4, 4)
  expect(resolveBlockAnchor(note, empty)).toMatchObject({ state: 'live', start: 4, end: 4 })
  expect(resolveBlockAnchor('', empty).state).toBe('drifted')
})
