import { expect, test } from 'vitest'
import { recipeMadeCount } from './recipeMadeCount'

test.each([
  ['made', { madeCount: 2.7 }, 2],
  ['made', { madeCount: 0 }, 1],
  ['made', { madeCount: '3' }, 1],
  ['made', null, 1],
  [null, { madeCount: 5 }, 0],
])('a recipe with state %j and attributes %j was made %i times', (state, attributes, times) => {
  expect(recipeMadeCount({ state, attributes })).toBe(times)
})
