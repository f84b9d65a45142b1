import { expect, test } from 'vitest'
import { parseReadingTextSize, readingTextScale, readingTextSizeAt } from './readingTextSize'

test.each([
  ['ignores spaces around a stored size', ' large ', 'large', 19 / 17, 'default', 'larger'],
  ['offers no size above the largest', 'largest', 'largest', 24 / 17, 'larger', null],
  ['offers no size below the smallest', 'small', 'small', 15 / 17, null, 'default'],
  ['uses the default instead of an unknown size', 'huge', 'default', 1, 'small', 'large'],
  ['uses the default if no size is stored', null, 'default', 1, 'small', 'large'],
])('%s', (_what, stored, size, scale, smaller, larger) => {
  const parsed = parseReadingTextSize(stored)
  expect([parsed, readingTextScale(parsed)]).toEqual([size, scale])
  expect([readingTextSizeAt(parsed, -1), readingTextSizeAt(parsed, 1)]).toEqual([smaller, larger])
})
