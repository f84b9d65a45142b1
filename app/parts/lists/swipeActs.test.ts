import { expect, test } from 'vitest'
import { swipeActs } from './swipeActs'

test.each([
  ['pulled nearly all the way', -87, 0, false],
  ['pulled all the way', -88, 0, true],
  ['flung', -20, -420, true],
  ['flung back after a full pull', -120, 421, false],
  ['pulled to the right and flung to the left', 5, -900, false],
])('decides whether to run the action when a row was %s', (_how, translationX, velocityX, acts) => {
  expect(swipeActs({ translationX, velocityX })).toBe(acts)
})
