import { expect, test } from 'vitest'
import { selectionBarState } from './selectionBar'

test.each([0, -1, 2.5, Number.NaN])('shows no toolbar for %d selected rows', (count) => {
  expect(selectionBarState({ count, allSelected: false })).toEqual({ kind: 'hidden' })
})

test.each([
  [3, false, '3 SELECTED', 'Select all', 'all'],
  [12, true, '12 SELECTED', 'Select none', 'none'],
])('labels %d selected rows as "$2"', (count, allSelected, countLabel, selectAllLabel, action) => {
  expect(selectionBarState({ count, allSelected })).toEqual({
    kind: 'visible',
    countLabel,
    selectAllLabel,
    selectAllAction: action,
  })
})
