import { expect, test } from 'vitest'
import { createFendleFooterState, footerButtonState, moveFendleFooterState } from './footerStates'

test.each([
  ['a filter without results', footerButtonState(0), { label: 'No items', enabled: false }],
  ['a filter with one result', footerButtonState(1), { label: 'Show 1 item', enabled: true }],
  [
    'a new fendle without a name',
    createFendleFooterState('  '),
    { label: 'Create fendle', enabled: false },
  ],
  [
    'a new fendle with a name',
    createFendleFooterState(' Books'),
    { label: 'Create fendle', enabled: true },
  ],
  [
    'moving to the current parent',
    moveFendleFooterState('a', 'a'),
    { label: 'Move', enabled: false },
  ],
  ['moving to another parent', moveFendleFooterState(null, 'a'), { label: 'Move', enabled: true }],
])('for %s, the main button is $2', (_case, state, expected) => {
  expect(state).toEqual(expected)
})
