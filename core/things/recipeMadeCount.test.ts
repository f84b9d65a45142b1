import { expect, test } from 'vitest'
import { recipeMadeCount } from './recipeMadeCount'

test.each([
  ['a made recipe with a fractional count', 2, 'made', { madeCount: 2.7 }],
  ['a made recipe with a count of zero', 1, 'made', { madeCount: 0 }],
  ['a made recipe whose count is text', 1, 'made', { madeCount: '3' }],
  ['a made recipe without a count', 1, 'made', null],
  ['a recipe that isn’t marked as made', 0, null, { madeCount: 5 }],
])('%s counts as made %i times', (_case, times, state, attributes) => {
  expect(recipeMadeCount({ state, attributes })).toBe(times)
})
