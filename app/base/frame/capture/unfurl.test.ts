import { expect, test } from 'vitest'
import { unfurledDoor } from './unfurl'

const opacities = (progress: number, reduced = false) =>
  [0, 1, 2].map((index) => unfurledDoor(progress, { index, count: 3, reduced }).opacity)

test('shows the options above the capture button one after the other, beginning with the lowest', () => {
  expect(opacities(0)).toEqual([0, 0, 0])
  const [low = 0, middle = 0, high = 0] = opacities(0.5)
  expect(low).toBeGreaterThan(middle)
  expect(middle).toBeGreaterThan(high)
  expect(opacities(1)).toEqual([1, 1, 1])
})

test('with reduced motion, all options fade in together', () => {
  expect(opacities(0.5, true)).toEqual([0.5, 0.5, 0.5])
})
