import { idFrom } from '@fendles/core/ids/recordId'
import { buildTasksLists } from '@fendles/core/tasks/lists/tasksLists'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { dropIndex } from '../lists/dropIndex'
import { taskItems } from './taskItems'
import { taskOrderGroups, withHiddenTasks } from './taskOrderGroups'

const today = '2026-03-11'
const options = { checklists: null, todayKey: today, zone: 'UTC' }

function todayItems(open: TaskRow[], doneToday: TaskRow[], unfolded: string[]) {
  const now = `${today}T10:00:00Z`
  const lists = buildTasksLists({ open, doneToday, hasDone: true, now, zone: 'UTC' })
  return taskItems(lists.today, { ...options, unfolded: new Set(unfolded) })
}

test('shows the tasks of a section once it is expanded', () => {
  const done = [taskRow('done', { state: 'done' })]
  const kinds = (unfolded: string[]) => todayItems([], done, unfolded).map(({ kind }) => kind)
  expect(kinds([])).toEqual(['words', 'fold', 'link'])
  expect(kinds(['done'])).toEqual(['words', 'fold', 'row', 'link'])
})

test('the button above overdue tasks also moves their overdue subtasks', () => {
  const trip = taskRow(idFrom('trip'), { dueOn: '2026-03-09' })
  const socks = taskRow(idFrom('socks'), { dueOn: '2026-03-10', parentTaskId: trip.id })
  const [head] = todayItems([trip, socks], [], [])
  expect(head).toMatchObject({ kind: 'head', tasks: [{ id: 'trip' }, { id: 'socks' }] })
})

const due = (id: string, dueOn: string, dueTime: string | null = null) =>
  taskRow(idFrom(id), { dueOn, dueTime })
const [a, b, late] = [due('a', today), due('b', today), due('late', '2026-03-09')]
const open = [a, b, due('at nine', today, '09:00'), late]

test('lets people reorder tasks that are due on the same day without a time', () => {
  const groups = taskOrderGroups(todayItems(open, [], []))
  expect([...groups].map(([id, group]) => [id, group.map((task) => task.id)])).toEqual([
    ['a', ['a', 'b']],
    ['b', ['a', 'b']],
  ])
})

test('reorders the tasks of a filtered list together with the hidden ones of the same day', () => {
  const ordered = withHiddenTasks(todayItems(open, [], []), [b, late])
  expect(ordered.map(({ id }) => id)).toEqual(['a', 'b', 'late'])
})

test.each([
  ['a little', 20, 1],
  ['half-way', 25, 1],
  ['further', 30, 2],
  ['beyond the end', 500, 2],
  ['up', -40, 0],
])('a row dragged %s lands at the nearest position', (_how, offset, index) => {
  expect(dropIndex([0, 50, 100], 1, offset)).toBe(index)
})
