import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { expect, test } from 'vitest'
import {
  type Deselected,
  selectedActs,
  selectionOf,
  tidyUpFooterState,
  tidyUpGroups,
  toggleAll,
} from './tidyUpReview'

const act = (opType: string, index: number, status = 'proposed') =>
  ({ id: `${opType} ${index}`, opType, status }) as LibrarianAct

test('lists moves first and descriptions last', () => {
  const types = ['write_category_description', 'merge_categories', 'delete_category', 'move_item']
  const acts = types.flatMap((type) => [act(type, 0), act(type, 1)])
  expect(tidyUpGroups(acts).map(({ opType }) => opType)).toEqual([
    'move_item',
    'merge_categories',
    'delete_category',
    'write_category_description',
  ])
})

test('starts with everything selected, and selects or deselects a whole group at once', () => {
  const acts = [act('a', 0), act('a', 1), act('a', 2, 'applied'), act('b', 0)]
  const group = ['a 0', 'a 1']
  const oneDeselected = toggleAll(['a 0'], new Set())
  expect(selectionOf(group, oneDeselected)).toBe('some')
  const noneDeselected = toggleAll(group, oneDeselected)
  const selected = (deselected: Deselected) => selectedActs(acts, deselected).map(({ id }) => id)
  expect(selected(noneDeselected)).toEqual([...group, 'b 0'])
  expect(selected(toggleAll(group, noneDeselected))).toEqual(['b 0'])
})

test.each([
  ['Apply 4', { chosenCount: 4, open: 4 }, true],
  ['Apply 3 selected', { chosenCount: 3, open: 4 }, true],
  ['Nothing selected', { chosenCount: 0, open: 4 }, false],
  ['Applying 1 of 4…', { chosenCount: 4, open: 4, applying: { applied: 1, total: 4 } }, false],
])('labels the button “%s”', (label, footer, enabled) => {
  expect(tidyUpFooterState({ applying: null, ...footer })).toEqual({ label, enabled })
})
