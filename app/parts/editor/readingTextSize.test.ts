import { expect, test } from 'vitest'
import { parseReadingTextSize, readingTextScale, readingTextSizeAt } from './readingTextSize'

test.each([
  [' large ', 'large', 19 / 17, 'default', 'larger'],
  ['largest', 'largest', 24 / 17, 'larger', null],
  ['small', 'small', 15 / 17, null, 'default'],
  ['huge', 'default', 1, 'small', 'large'],
  [null, 'default', 1, 'small', 'large'],
])('reads the stored size %o', (stored, size, scale, smaller, larger) => {
  const parsed = parseReadingTextSize(stored)
  expect([parsed, readingTextScale(parsed)]).toEqual([size, scale])
  expect([readingTextSizeAt(parsed, -1), readingTextSizeAt(parsed, 1)]).toEqual([smaller, larger])
})
