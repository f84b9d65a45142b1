import { expect, test } from 'vitest'
import { z } from 'zod'
import { readableList } from './readableList'

const stored = z.object({ sizes: readableList(z.object({ size: z.coerce.number() })) })

test.each([
  [
    'a list with some invalid entries',
    { sizes: [{ size: '3' }, 'x', { size: 4 }, null] },
    [{ size: 3 }, { size: 4 }],
  ],
  ['an object instead of a list', { sizes: { size: 3 } }, []],
  ['null', { sizes: null }, []],
  ['a missing list', {}, []],
])('returns only the valid entries of %s', (_case, value, sizes) => {
  expect(stored.parse(value)).toEqual({ sizes })
})
