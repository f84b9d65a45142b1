import { expect, test } from 'vitest'
import { createFendleFooterState, footerButtonState, moveFendleFooterState } from './footerStates'

test.each([
  ['no results', footerButtonState(0), { label: 'No items', enabled: false }],
  ['one result', footerButtonState(1), { label: 'Show 1 item', enabled: true }],
  ['a blank name', createFendleFooterState('  '), { label: 'Create fendle', enabled: false }],
  ['a name', createFendleFooterState(' Books'), { label: 'Create fendle', enabled: true }],
  ['the current parent', moveFendleFooterState('a', 'a'), { label: 'Move', enabled: false }],
  ['another parent', moveFendleFooterState(null, 'a'), { label: 'Move', enabled: true }],
])('labels the main button of a sheet with %s', (_case, state, expected) => {
  expect(state).toEqual(expected)
})
