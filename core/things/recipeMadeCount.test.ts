import { expect, test } from 'vitest'
import { nextMadeState, previousMadeState, recipeMadeCount } from './recipeMadeCount'

test.each([
  ['made', { madeCount: 2.7 }, 2],
  ['made', { madeCount: 0 }, 1],
  ['made', { madeCount: '3' }, 1],
  ['made', null, 1],
  [null, { madeCount: 5 }, 0],
])('a recipe with state %j and attributes %j was made %i times', (state, attributes, times) => {
  expect(recipeMadeCount({ state, attributes })).toBe(times)
})

test('making and taking back count up and down', () => {
  const never = { state: null, attributes: {} }
  const once = { state: 'made', attributes: {} }
  const twice = { state: 'made', attributes: { madeCount: 2 } }
  expect(nextMadeState(never)).toEqual({ state: 'made', stampNow: true, madeCount: 1 })
  expect(nextMadeState(once)).toEqual({ state: 'made', stampNow: true, madeCount: 2 })
  expect(previousMadeState(twice)).toEqual({ state: 'made', stampNow: true, madeCount: 1 })
  expect(previousMadeState(once)).toEqual({ state: null, stampNow: false, madeCount: 0 })
  expect(previousMadeState(never)).toEqual({ state: null, stampNow: false, madeCount: 0 })
})
