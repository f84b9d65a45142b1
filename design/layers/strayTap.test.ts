import { expect, test } from 'vitest'
import { isStrayTap, layersChanged } from './strayTap'

test.each([
  ['ignores the second tap of a double tap', { at: 250, x: 104, y: 100 }, true],
  ['accepts a quick tap somewhere else', { at: 250, x: 160, y: 100 }, false],
  ['accepts a later tap', { at: 900, x: 100, y: 100 }, false],
])('after a tap that closed a layer, %s', (_what, tap, isStray) => {
  const start = performance.now()
  isStrayTap({ at: start, x: 100, y: 100 })
  layersChanged()
  expect(isStrayTap({ ...tap, at: start + tap.at })).toBe(isStray)
})
