import { expect, test } from 'vitest'
import { formatCount } from './formatCount'

test.each([
  [999, '999'],
  [1049, '1K'],
  [1050, '1.1K'],
  [9949, '9.9K'],
  [9950, '10K'],
  [10_500, '11K'],
  [1_234_567, '1235K'],
])('writes %i as "%s"', (count, wording) => {
  expect(formatCount(count)).toBe(wording)
})
