import { expect, test } from 'vitest'
import { isStrayTap, layersChanged } from './strayTap'

test.each([
  ['the second of two quick taps', { at: 250, x: 104, y: 100 }, true],
  ['a tap beside it', { at: 250, x: 160, y: 100 }, false],
  ['a later tap', { at: 900, x: 100, y: 100 }, false],
])('after a tap that closed a layer, ignores %s: $2', (_name, offset, isStray) => {
  const start = performance.now()
  isStrayTap({ at: start, x: 100, y: 100 })
  layersChanged()
  expect(isStrayTap({ ...offset, at: start + offset.at })).toBe(isStray)
})
