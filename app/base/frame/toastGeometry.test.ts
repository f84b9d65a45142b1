import { expect, test } from 'vitest'
import { isSwipedAway, toastDrag } from './toastGeometry'

test.each([
  [-23, 0, false],
  [-24, 0, true],
  [-5, -499, false],
  [-5, -500, true],
  [200, 900, false],
])(
  'a swipe of %i points at %i points a second dismisses the message: %s',
  (travel, speed, isGone) => {
    expect(isSwipedAway({ travel, speed })).toBe(isGone)
  },
)

test('resists when a message is pulled down', () => {
  expect(toastDrag(-40)).toBe(-40)
  expect(toastDrag(10)).toBeLessThan(6)
  expect(toastDrag(1000)).toBeLessThan(24)
})
