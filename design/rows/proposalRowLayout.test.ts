import { expect, test } from 'vitest'
import { evidenceMaxWidth, swipeOutcome, titleMaxWidth, verbProminence } from './proposalRowLayout'

test.each([
  [393, 355, 337, 363],
  [320, 282, 264, 290],
  [20, 0, 0, 0],
])(
  'a row %d points wide has room for a title of %d points (%d beside a coloured square) and evidence of %d',
  (width, bare, square, evidence) => {
    expect(titleMaxWidth(false, width)).toBe(bare)
    expect(titleMaxWidth(true, width)).toBe(square)
    expect(evidenceMaxWidth(width)).toBe(evidence)
  },
)

test('the first action is the primary one, and an index must be valid', () => {
  expect([0, 1, 5].map(verbProminence)).toEqual(['primary', 'secondary', 'secondary'])
  for (const index of [-1, 1.5, Number.NaN]) expect(() => verbProminence(index)).toThrow(`${index}`)
})

test.each([
  [111, 'right'],
  [-111, 'left'],
])('a movement of %d points is a swipe to the %s', (dx, direction) => {
  expect(swipeOutcome(dx, 110)).toBe(direction)
})

test.each([110, -110, Number.POSITIVE_INFINITY, Number.NaN])(
  'a movement of %d points isn’t a swipe',
  (dx) => {
    expect(swipeOutcome(dx, 110)).toBeNull()
  },
)
