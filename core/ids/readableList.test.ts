import { expect, test } from 'vitest'
import { z } from 'zod'
import { readableList } from './readableList'

const stored = z.object({ sizes: readableList(z.object({ size: z.coerce.number() })) })

test.each([
  [{ sizes: [{ size: '3' }, 'x', { size: 4 }, null] }, [{ size: 3 }, { size: 4 }]],
  [{ sizes: { size: 3 } }, []],
  [{ sizes: null }, []],
  [{}, []],
])('keeps the valid entries of %j', (value, sizes) => {
  expect(stored.parse(value)).toEqual({ sizes })
})
