import { expect, test } from 'vitest'
import { hueAtPosition, positionForHue } from './hueStrip'

test.each([
  [-10, 200, 0],
  [50, 200, 90],
  [250, 200, 360],
  [10, 0, 0],
])('x %d on a strip %d wide is hue %d', (x, width, hue) => {
  expect(hueAtPosition(x, width)).toBe(hue)
})

test.each([
  [-90, 270],
  [360, 0],
  [450, 90],
])('hue %d is at x %d on a strip 360 wide', (hue, x) => {
  expect(positionForHue(hue, 360)).toBe(x)
})
