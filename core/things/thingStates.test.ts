import { expect, test } from 'vitest'
import {
  chipUnreachableStates,
  matchesThingStateFilter,
  thingStateFilterByKey,
  validThingState,
} from './thingStates'

test.each([
  ['watched', '2024-05-01', null, null],
  ['', '2024-05-01', null, null],
  ['read', '2024-05-01', 'read', '2024-05-01'],
  ['read', '2024-05-01 10:00', 'read', '2024-05-01 10:00'],
  ['read', '2024-05-01T10:00:00.5+0200', 'read', '2024-05-01T10:00:00.5+0200'],
  ['read', '2024-05-01Z', 'read', null],
  ['read', '2024-13-01', 'read', null],
  ['read', 'yesterday', 'read', null],
  ['read', null, 'read', null],
])(
  'a book stored as %j since %j gets the state %j since %j',
  (stored, storedAt, state, stateAt) => {
    expect(validThingState('book', stored, storedAt)).toEqual({ state, stateAt })
  },
)

test('filters by the states of a chip, and finds states that no chip includes', () => {
  const saved = thingStateFilterByKey('product', 'saved')
  expect(
    saved && [null, 'considering', 'owned'].map((state) => matchesThingStateFilter(saved, state)),
  ).toEqual([true, true, false])
  expect(thingStateFilterByKey('product', 'read')).toBeNull()
  expect(chipUnreachableStates('book')).toEqual(['abandoned'])
})
