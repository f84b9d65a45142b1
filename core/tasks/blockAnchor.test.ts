import { expect, test } from 'vitest'
import { anchorize, type BlockAnchorState, resolveBlockAnchor } from './blockAnchor'

const note = 'Buy tea\nCall Ann'
const tea = anchorize(note, 4, 7)

test.each<[string, string, BlockAnchorState, number]>([
  ['unchanged text', note, 'live', 4],
  ['words after it changed', 'Buy tea and milk', 'live', 4],
  ['text put before it', 'Today\nBuy tea', 'moved', 10],
  ['the nearer of two places', 'A tea. Or another tea', 'moved', 2],
  ['a whole word before part of one', 'Two steaks, one tea', 'moved', 16],
  ['part of a longer word, for scripts without spaces', 'Teatime: teatime', 'moved', 9],
  ['its old place, after its words were deleted', 'Buy coffee', 'drifted', 4],
])('finds the place of an anchor: %s', (_case, text, state, start) => {
  expect(resolveBlockAnchor(text, tea)).toEqual({ state, start, end: start + 3, text: 'tea' })
})

test('resolves an empty anchor to an empty range', () => {
  const empty = anchorize(note, 4, 4)
  expect(resolveBlockAnchor(note, empty)).toMatchObject({ state: 'live', start: 4, end: 4 })
  expect(resolveBlockAnchor('', empty).state).toBe('drifted')
})
