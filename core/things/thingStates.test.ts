import { expect, test } from 'vitest'
import {
  chipUnreachableStates,
  matchesObjectStateFilter,
  OBJECT_STATE_FILTERS_BY_KIND,
  objectStateFilterByKey,
} from './stateFilters'
import { entityKindSchema } from './thingKinds'
import { isLegalObjectState, projectObjectState } from './thingStates'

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
])('a book stored as %j since %j', (stored, storedAt, state, stateAt) => {
  expect(projectObjectState('book', stored, storedAt)).toEqual({ state, stateAt })
})

test('every state of a chip is one the kind can have', () => {
  for (const kind of entityKindSchema.options) {
    const states = OBJECT_STATE_FILTERS_BY_KIND[kind].flatMap((filter) => filter.match)
    expect(states.filter((state) => !isLegalObjectState(kind, state))).toEqual([])
  }
})

test('chips match the states they list, and leave some out of reach', () => {
  const saved = objectStateFilterByKey('product', 'saved')
  expect(
    saved && [null, 'considering', 'owned'].map((state) => matchesObjectStateFilter(saved, state)),
  ).toEqual([true, true, false])
  expect(objectStateFilterByKey('product', 'read')).toBeNull()
  expect(chipUnreachableStates('book')).toEqual(['abandoned'])
})
