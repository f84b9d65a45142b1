/*
 * Checks which items the hold menu offers for open and done tasks and subtasks, how the day items
 * are worded and when a cached menu is reused. The cache belongs to the module, so the cases share
 * it.
 */
import { expect, test } from 'vitest'
import { type HoldMenuInput, holdMenuGroups, holdMenuItems } from './holdMenu'

/**
 * On a Friday the weekend starts tomorrow, so "weekend" is dropped as a repeat of "tomorrow". The
 * Monday case shows both.
 */
const FRIDAY = '2024-03-15'
const open = { dayKey: null, todayKey: FRIDAY, done: false }

test.each<[string, HoldMenuInput, string[]]>([
  ['an undated task on a Friday', open, ['today tomorrow nextWeek', 'pickDay', 'delete']],
  [
    'a task due tomorrow',
    { ...open, dayKey: '2024-03-16' },
    ['today nextWeek', 'pickDay noDate', 'delete'],
  ],
  [
    'a subtask on a Monday',
    { ...open, todayKey: '2024-03-11', kind: 'subtask' },
    ['today tomorrow weekend nextWeek', 'pickDay', 'makeOwnTask', 'delete'],
  ],
  ['a done task', { ...open, done: true }, []],
  ['a done subtask on a list', { ...open, done: true, kind: 'subtask' }, []],
  [
    'a done subtask on the task page',
    { ...open, done: true, kind: 'subtask', shownIn: 'taskPage' },
    ['delete'],
  ],
])('shows the menu of %s', (_case, input, groups) => {
  const menu = holdMenuGroups(input)
  expect(menu.map((items) => items.map(({ id }) => id).join(' '))).toEqual(groups)
})

test('shows the day of “Tomorrow”, but not of “Today”', () => {
  const [today, tomorrow] = holdMenuItems(holdMenuGroups(open))
  expect(today).toMatchObject({ subtitle: null, spokenLabel: 'Today', day: FRIDAY })
  expect(tomorrow).toMatchObject({ subtitle: 'Sat 16', spokenLabel: 'Tomorrow, Saturday 16 March' })
})

test('reuses menus until the cache is full', () => {
  const menu = holdMenuGroups(open)
  expect(holdMenuGroups({ ...open, kind: 'task' })).toBe(menu)
  // The day keys needn't be real, only different. The menu of `open` is already cached, so 256
  // more keys must pass the limit and empty the cache on the way.
  for (let day = 1; day <= 256; day += 1) holdMenuGroups({ ...open, dayKey: `${day}` })
  expect(holdMenuGroups(open)).not.toBe(menu)
})
