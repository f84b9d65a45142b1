import { expect, test } from 'vitest'
import { draftFor } from './dayDraft'
import { selectedReminder } from './remindOptions'
import { repeatChoices, repeatStart } from './repeatPresets'

const TODAY = '2026-03-07'

test.each([
  ['preselects today for a task without a due date', null, null, { day: TODAY, time: null }],
  ['preselects today for an overdue task', '2026-03-06', '09:30', { day: TODAY, time: '09:30' }],
  [
    'preselects the due date of a task that is due later',
    '2026-03-08',
    '09:30',
    { day: '2026-03-08', time: '09:30' },
  ],
])('%s', (_title, dueOn, dueTime, draft) => {
  expect(draftFor({ dueOn, dueTime }, TODAY)).toEqual(draft)
})

const on = { remindTasks: true, remindMorningHour: 9 }
const off = { ...on, remindTasks: false }
const timed = { dueOn: TODAY, dueTime: '09:30', dueZone: null, remind: null }
const wholeDay = { ...timed, dueTime: null }

test.each([
  ['a task with a time', timed, on, 'at_time'],
  ['a task without a time', wholeDay, on, 'morning_of'],
  ['reminders turned off', timed, off, 'off'],
  ['settings that are still loading', timed, undefined, null],
  ['a task with its own option', { ...timed, remind: 'morning_of' }, off, 'morning_of'],
  ['a task whose time was removed', { ...wholeDay, remind: 'at_time' }, on, 'morning_of'],
  ['a task without a due date', { ...wholeDay, dueOn: null, remind: 'at_time' }, on, null],
])('selects the reminder option for %s', (_case, task, settings, remind) => {
  expect(selectedReminder(task, settings, 'UTC')).toBe(remind)
})

test('starts a repeat on the first matching day', () => {
  expect(repeatStart('FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR', TODAY)).toBe('Mon 9')
  expect(repeatStart('FREQ=WEEKLY', TODAY)).toBe('Today')
})

test('keeps a custom repeat among the options', () => {
  const labels = repeatChoices('FREQ=DAILY;INTERVAL=3').map(({ label }) => label)
  expect(labels.slice(0, 2)).toEqual(['Every 3 days', 'Every day'])
  expect(repeatChoices('FREQ=DAILY;INTERVAL=1')).toBe(repeatChoices(null))
  const yearly = repeatChoices('FREQ=MONTHLY;INTERVAL=12;BYMONTHDAY=31')
  expect(yearly.filter(({ label }) => label === 'Every year')).toHaveLength(1)
})
