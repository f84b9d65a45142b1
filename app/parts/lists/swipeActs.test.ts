import { expect, test } from 'vitest'
import { swipeActs } from './swipeActs'

test.each([
  ['does nothing if the row is pulled nearly all the way', -87, 0, false],
  ['performs the action if the row is pulled all the way', -88, 0, true],
  ['performs the action if the row is flung to the left', -20, -420, true],
  ['does nothing if the row is pulled all the way and flung back', -120, 421, false],
  ['does nothing if the row is flung to the left while still pulled to the right', 5, -900, false],
])('%s', (_title, translationX, velocityX, acts) => {
  expect(swipeActs({ translationX, velocityX })).toBe(acts)
})
