import { idFrom, type ThingId } from '@fendles/core/ids/recordId'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { countBands, doneBandOf, recentDays } from './doneBands'

const zone = 'Europe/Berlin'
const wednesday = { now: '2026-03-11T10:00:00Z', zone }
const monday = { now: '2026-03-09T10:00:00Z', zone }

test.each([
  ['at half past midnight today', wednesday, { stateAt: '2026-03-10T23:30:00Z' }, 'today'],
  ['late yesterday', wednesday, { stateAt: '2026-03-10T22:30:00Z' }, 'yesterday'],
  ['on Monday', wednesday, { stateAt: '2026-03-09T10:00:00Z' }, 'thisWeek'],
  ['last Sunday', wednesday, { stateAt: '2026-03-08T10:00:00Z' }, 'earlier'],
  ['on Sunday, if today is Monday,', monday, { stateAt: '2026-03-08T10:00:00Z' }, 'yesterday'],
  ['at a time in the future', monday, { stateAt: '2026-03-12T10:00:00Z' }, 'earlier'],
  [
    'at an unknown time, if it was due today,',
    wednesday,
    { stateAt: null, dueOn: '2026-03-11' },
    'today',
  ],
] as const)('puts a task done %s under "$3"', (_when, days, fields, band) => {
  const task = taskRow('task', fields)
  expect(doneBandOf(task, days)).toBe(band)
})

test('counts the tasks of each group before all of them have been loaded', () => {
  const recent = [
    idFrom<ThingId>('2026-03-11T08:00:00Z'),
    idFrom<ThingId>('2026-03-11T09:00:00Z'),
    idFrom<ThingId>('2026-03-05T09:00:00Z'),
  ]
  const tasks = recent.map((stateAt) => taskRow(stateAt, { stateAt }))
  expect([...countBands(tasks, 250, wednesday)]).toEqual([
    ['today', 2],
    ['earlier', 248],
  ])
})

test('on a Monday, the recent days go from the Monday before to the end of today', () => {
  expect(recentDays(monday)).toEqual({ start: '2026-03-02', end: '2026-03-10' })
})
