import { expect, test } from 'vitest'
import { swipeActs } from './swipeActs'

test.each([
  ['ignores', 'pulled nearly all the way', -87, 0],
  ['acts on', 'pulled all the way', -88, 0],
  ['acts on', 'flung to the left', -20, -420],
  ['ignores', 'pulled all the way and flung back', -120, 421],
  ['ignores', 'pulled to the right and flung to the left', 5, -900],
])('%s a row that was %s', (reaction, _how, translationX, velocityX) => {
  expect(swipeActs({ translationX, velocityX })).toBe(reaction === 'acts on')
})
