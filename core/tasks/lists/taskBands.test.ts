/*
 * Checks how open tasks are divided into sections by due date and how each row words its day. All
 * cases use UTC and, unless they set their own `now`, noon on a Wednesday.
 */
import { expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import { taskRow } from '../testTaskRow'
import { tasksByBand, tasksByDay } from './taskBands'

// 2026-12-09 is a Wednesday, 2026-12-14 a Monday.
const days = { checklists: null, now: '2026-12-09T12:00:00Z', zone: 'UTC' }
/**
 * The date and time also serve as the id, which the expected rows show as the title. `trim`
 * removes the space left when there is no time.
 */
const due = (dueOn: string, dueTime: string | null = null) =>
  taskRow(idFrom(`${dueOn} ${dueTime ?? ''}`.trim()), { dueOn, dueTime })

test('groups open tasks by due date without repeating the section’s name in its rows', () => {
  // Given in reverse, so the expected order can only come from sorting.
  const tasks = [
    taskRow('some day'),
    due('2026-12-14'),
    due('2026-12-13'),
    due('2026-12-10', '09:00'),
    due('2026-12-09', '18:00'),
    due('2026-12-09'),
    due('2026-12-08', '08:00'),
  ]
  const shown = tasksByBand(tasks, days).map(({ label, entries }) => [
    label,
    ...entries.map(({ row }) => `${row.title}: ${row.right?.text ?? ''}`),
  ])
  // On the same day, a task without a time comes before one with a time. An overdue row shows its
  // day but not its time.
  expect(shown).toEqual([
    ['Overdue', '2026-12-08 08:00: Tue'],
    ['Today', '2026-12-09: ', '2026-12-09 18:00: 6pm'],
    ['Tomorrow', '2026-12-10 09:00: 9am'],
    ['This week', '2026-12-13: Sun 13'],
    ['Later', '2026-12-14: Mon 14'],
    ['No date', 'some day: '],
  ])
  // Without section labels, each row has to name its day itself, even today and tomorrow. The
  // undated task has no wording at all.
  expect(tasksByDay(tasks, days).map(({ row }) => row.right?.text)).toEqual([
    'Tue',
    'Today',
    'Today · 6pm',
    'Tomorrow · 9am',
    'Sun 13',
    'Mon 14',
    undefined,
  ])
})

// On Saturday the 12th, Monday is two days ahead and already belongs to the next week. On Monday
// the 14th, Sunday the 20th is six days ahead and still belongs to the current one.
test.each([
  ['2026-12-12T12:00:00Z', '2026-12-14', 'later'],
  ['2026-12-13T12:00:00Z', '2026-12-15', 'later'],
  ['2026-12-14T12:00:00Z', '2026-12-20', 'thisWeek'],
])('weeks begin on Monday: on %s, puts a task due %s under %s', (now, dueOn, band) => {
  expect(tasksByBand([due(dueOn)], { ...days, now })[0]?.band).toBe(band)
})

test('lists a subtask separately, with its task’s name, if the two belong in different sections', () => {
  const line = taskRow('Buy milk', {
    parentTaskId: idFrom('list'),
    parentName: 'Groceries',
    dueOn: '2026-12-09',
  })
  // The undated parent is in the last section, so Today comes first and holds only the subtask.
  const [today] = tasksByBand([taskRow('list'), line], days)
  expect(today?.entries[0]?.row).toMatchObject({ taskLine: { id: 'list', text: 'Groceries' } })
})
