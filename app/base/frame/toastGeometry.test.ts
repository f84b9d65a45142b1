import { expect, test } from 'vitest'
import { isSwipedAway, toastDrag } from './toastGeometry'

test('dismisses a message that is swiped up far or fast enough', () => {
  expect(isSwipedAway({ travel: -23, speed: 0 })).toBe(false)
  expect(isSwipedAway({ travel: -24, speed: 0 })).toBe(true)
  expect(isSwipedAway({ travel: -5, speed: -499 })).toBe(false)
  expect(isSwipedAway({ travel: -5, speed: -500 })).toBe(true)
  expect(isSwipedAway({ travel: 200, speed: 900 })).toBe(false)
})

test('resists when a message is pulled down', () => {
  expect(toastDrag(-40)).toBe(-40)
  expect(toastDrag(10)).toBeLessThan(6)
  expect(toastDrag(1000)).toBeLessThan(24)
})
