import { expect, test } from 'vitest'
import { restingOffset, swipeOutcome } from './cardSwipe'

test.each([
  ['is dragged far enough', 120, 0, 'right'],
  ['is dragged a little', -60, 0, null],
  ['is flicked', -60, -500, 'left'],
  ['is pushed back', -50, 1200, null],
  ['is pushed back past the middle', 10, 1200, null],
])('a card that %s is decided accordingly', (_move, dx, velocity, outcome) => {
  expect(swipeOutcome(restingOffset(dx, velocity))).toBe(outcome)
})
