import { expect, test } from 'vitest'
import { idFrom, type ThingId } from '../ids/recordId'
import { dayWindowBounds, doneTaskDay, filterToWindow } from './dayWindow'
import { dayRelation, livedDayOf } from './livedDay'

const tokyo = { dueOn: '2024-03-10', dueTime: '01:00', dueZone: 'Asia/Tokyo' }

test.each([
  ['no day', { dueOn: null }, null],
  ['a day that doesn’t exist', { dueOn: '2024-02-30' }, null],
  ['no time', { dueOn: '1970-01-02' }, { key: '1970-01-02', time: null, index: 1, order: 2000 }],
  ['a time', { dueOn: '1970-01-02', dueTime: '09:30' }, { hasTime: true, order: 2571 }],
  ['midnight', { dueOn: '1970-01-02', dueTime: '00:00' }, { hasTime: true, order: 2001 }],
  ['an invalid time', { dueOn: '2024-01-01', dueTime: '9:30' }, { time: null, hasTime: false }],
  ['a time in Tokyo', tokyo, { key: '2024-03-09', time: '16:00' }],
  ['a zone without a time', { ...tokyo, dueTime: null }, { key: '2024-03-10', time: null }],
])('returns the lived day of a task with %s', (_case, task, day) => {
  const lived = livedDayOf(task, 'UTC')
  if (day === null) expect(lived).toBeNull()
  else expect(lived).toMatchObject(day)
})

test('classifies days as overdue, today or upcoming', () => {
  const relations = ['2024-03-09', '2024-03-10', '2024-03-11'].map((key) =>
    dayRelation({ key }, '2024-03-10'),
  )
  expect(relations).toEqual(['overdue', 'today', 'upcoming'])
})

test('reads tasks from a wider range, then removes those whose time zone puts them outside the window', () => {
  const window = { start: '2024-03-10', end: '2024-03-11' }
  expect(dayWindowBounds(window)).toEqual({ start: '2024-03-08', end: '2024-03-13' })
  expect(dayWindowBounds({ start: null, end: '2024-02-28' })).toEqual({
    start: null,
    end: '2024-03-01',
  })
  const plain = { dueOn: '2024-03-10' }
  expect(filterToWindow([tokyo, plain], window, 'UTC')).toEqual([plain])
  expect(filterToWindow([tokyo, plain], window, 'Asia/Tokyo')).toEqual([tokyo, plain])
})

test.each([
  ['without a due date', { dueOn: null, stateAt: '2024-03-10T23:30:00Z' }, '2024-03-11'],
  ['that was finished at an unknown time', { dueOn: '2024-03-01', stateAt: '?' }, '2024-03-01'],
  [
    'that is a checklist line without a due date',
    { dueOn: null, stateAt: '2024-03-10T23:30:00Z', parentTaskId: idFrom<ThingId>('list') },
    null,
  ],
])('finds the day of a completed task %s', (_case, task, day) => {
  expect(doneTaskDay(task, 'Europe/Berlin')).toBe(day)
})
