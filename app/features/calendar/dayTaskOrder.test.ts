import { expect, test } from 'vitest'
import { buildDayPage } from './day/dayPage'
import { daysWith, task, ZONE } from './testDays'

test('lists a day’s tasks in the same order in the month view and on the day’s page', () => {
  const day = '2026-12-24'
  const tasks = [
    task('second by hand', day, { sortKey: 'b' }),
    task('two days late', '2026-12-22'),
    task('first by hand', day, { sortKey: 'a' }),
    task('three days late, with a time', '2026-12-21', { dueTime: '09:00' }),
    task('four days late', '2026-12-20'),
  ]
  const order = [
    'four days late',
    'three days late, with a time',
    'two days late',
    'first by hand',
    'second by hand',
  ]
  const { things } = daysWith({ todayKey: day, tasks })(day)
  expect(things.map((one) => one.kind === 'task' && one.task.text)).toEqual(order)
  const page = { day, todayKey: day, zone: ZONE, events: [], tasks, tickedHere: new Set<never>() }
  const { band } = buildDayPage(page)
  expect(band.map((row) => row.kind === 'task' && row.task.text)).toEqual(order)
})
