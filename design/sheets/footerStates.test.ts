import { expect, test } from 'vitest'
import { createFendleFooterState, footerButtonState, moveFendleFooterState } from './footerStates'

test.each([
  ['a filter with one result', footerButtonState(1), 'Show 1 item'],
  ['a new fendle with a name', createFendleFooterState(' Books'), 'Create fendle'],
  ['moving to another parent', moveFendleFooterState(null, 'a'), 'Move'],
])('for %s, the main button is enabled and says "$2"', (_case, state, label) => {
  expect(state).toEqual({ label, enabled: true })
})

test.each([
  ['a filter without results', footerButtonState(0), 'No items'],
  ['a new fendle without a name', createFendleFooterState('  '), 'Create fendle'],
  ['moving to the current parent', moveFendleFooterState('a', 'a'), 'Move'],
])('for %s, the main button is disabled and says "$2"', (_case, state, label) => {
  expect(state).toEqual({ label, enabled: false })
})
