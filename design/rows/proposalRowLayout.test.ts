import { expect, test } from 'vitest'
import { evidenceMaxWidth, swipeOutcome, titleMaxWidth, verbProminence } from './proposalRowLayout'

test.each([
  [393, 355, 337, 363],
  [320, 282, 264, 290],
  [20, 0, 0, 0],
])(
  'in a row %d wide, the title can be %d wide, %d beside a square, and the evidence %d',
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
  [110, null],
  [-110, null],
  [-111, 'left'],
  [Number.POSITIVE_INFINITY, null],
  [Number.NaN, null],
])('a swipe of %d means %s', (dx, outcome) => {
  expect(swipeOutcome(dx, 110)).toBe(outcome)
})
