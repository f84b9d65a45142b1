import { expect, test } from 'vitest'
import { letterSpacingFor } from './typeScale'
import { trackingPx } from './typography'

test.each([
  [12.99, 0],
  [13, -0.26],
  [15, -0.3],
  [17, -0.34],
  [17.9, -0.36],
  [18, -0.72],
  [26, -1.04],
])('text of %d points is spaced by %d', (fontSize, spacing) => {
  expect(trackingPx(fontSize)).toBe(spacing)
})

test.each([
  ['largeTitle', -0.64],
  ['headline', -0.17],
  ['name', -0.15],
  ['body', 0],
] as const)('the text style %s is spaced by %d', (name, spacing) => {
  expect(letterSpacingFor(name)).toBe(spacing)
})
