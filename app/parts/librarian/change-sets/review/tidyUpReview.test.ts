import type { LibrarianAct } from '@fendles/core/wire/librarian'
import { expect, test } from 'vitest'
import { takenIds, tickOf, tidyUpFooterState, tidyUpGroups, toggled } from './tidyUpReview'

const act = (opType: string, index: number, status = 'proposed') =>
  ({ id: `${opType} ${index}`, opType, status }) as LibrarianAct

test('what moves comes first and descriptions last', () => {
  const types = ['write_category_description', 'merge_categories', 'delete_category', 'move_item']
  const acts = types.flatMap((type) => [act(type, 0), act(type, 1)])
  expect(tidyUpGroups(acts).map(({ opType }) => opType)).toEqual([
    'move_item',
    'merge_categories',
    'delete_category',
    'write_category_description',
  ])
})

test('a group is taken as a whole, left out as a whole, and begins with all', () => {
  const acts = [act('a', 0), act('a', 1), act('a', 2, 'applied'), act('b', 0)]
  const group = ['a 0', 'a 1']
  const one = toggled(['a 0'], new Set())
  expect(tickOf(group, one)).toBe('some')
  const all = toggled(group, one)
  expect(takenIds(acts, all)).toEqual([...group, 'b 0'])
  expect(takenIds(acts, toggled(group, all))).toEqual(['b 0'])
})

test.each([
  [{ taken: 4, open: 4 }, 'Apply 4', true],
  [{ taken: 3, open: 4 }, 'Apply 3 selected', true],
  [{ taken: 0, open: 4 }, 'Nothing selected', false],
  [{ taken: 4, open: 4, applying: { applied: 1, total: 4 } }, 'Applying 1 of 4…', false],
])('the button for %o', (footer, label, enabled) => {
  expect(tidyUpFooterState({ applying: null, ...footer })).toEqual({ label, enabled })
})
