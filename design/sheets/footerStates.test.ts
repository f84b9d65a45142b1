import { expect, test } from 'vitest'
import { createFendleFooterState, footerButtonState, moveFendleFooterState } from './footerStates'

test.each([
  ['a filter without results', footerButtonState(0), 'No items', false],
  ['a filter with one result', footerButtonState(1), 'Show 1 item', true],
  ['a new fendle without a name', createFendleFooterState('  '), 'Create fendle', false],
  ['a new fendle with a name', createFendleFooterState(' Books'), 'Create fendle', true],
  ['moving to the current parent', moveFendleFooterState('a', 'a'), 'Move', false],
  ['moving to another parent', moveFendleFooterState(null, 'a'), 'Move', true],
])('for %s, the main button says "$2" (enabled: $3)', (_case, state, label, enabled) => {
  expect(state).toEqual({ label, enabled })
})
