import { expect, test } from 'vitest'
import {
  dayAfterMove,
  MOVE_PRESETS,
  type MoveTarget,
  moveToast,
  planMove,
  presetDayFromKey,
  presetTarget,
} from './taskMove'

test.each([
  ['Monday', '2024-03-11', ['11', '12', '16', '18']],
  ['Friday', '2024-03-15', ['15', '16', '16', '18']],
  ['Saturday', '2024-03-16', ['16', '17', '16', '18']],
  ['Sunday', '2024-03-17', ['17', '18', '17', '18']],
])('on a %s, finds today, tomorrow, the weekend and next week', (_day, todayKey, days) => {
  const presets = MOVE_PRESETS.map((preset) => presetDayFromKey(preset, todayKey))
  expect(presets).toEqual(days.map((day) => `2024-03-${day}`))
})

const NOW = '2024-01-10T12:00:00Z'
const newYork = { dueOn: '2024-01-10', dueTime: '09:00', dueZone: 'America/New_York' }
const floating = { dueOn: '2024-01-01', dueTime: '09:00', dueZone: null }

test.each<[string, typeof newYork | typeof floating, MoveTarget, object | null]>([
  [
    'moved to tomorrow keeps its time',
    floating,
    presetTarget('tomorrow', NOW, 'Europe/London'),
    { dueOn: '2024-01-11', dueTime: '09:00', dueZone: null },
  ],
  [
    'loses its old time if the person picks a day without a time',
    newYork,
    { day: '2024-01-11', time: null },
    { dueOn: '2024-01-11', dueTime: null, dueZone: null },
  ],
  [
    'moved to tomorrow keeps its fixed time zone',
    newYork,
    presetTarget('tomorrow', NOW, 'Europe/London'),
    { ...newYork, dueOn: '2024-01-11' },
  ],
  [
    'with a fixed time zone gets the picked time converted to that zone',
    newYork,
    { day: '2024-01-20', time: '03:00' },
    { ...newYork, dueOn: '2024-01-19', dueTime: '22:00' },
  ],
  ['moved to “No date” loses its day', floating, null, null],
])('a task %s', (_case, task, target, day) => {
  expect(dayAfterMove(task, target, 'Europe/London')).toEqual(day)
})

test('moves only tasks whose due date changes', () => {
  const alreadyThere = { dueOn: '2024-01-11' }
  const target = { day: '2024-01-11', time: null }
  const plan = planMove([floating, alreadyThere, newYork], target, 'UTC')
  expect(plan.map(({ task }) => task)).toEqual([floating, newYork])
})

test('moving tasks to “No date” also changes an undated task if it still has a repeat rule', () => {
  const repeating = { dueOn: null, recurrence: 'daily' }
  expect(planMove([{ dueOn: null }, repeating], null, 'UTC')).toEqual([
    { task: repeating, day: null },
  ])
})

test.each([
  [null, 'Moved to No date'],
  [{ day: '2024-01-10', time: null }, 'Moved to today'],
  [{ day: '2024-01-11', time: '17:00' }, 'Moved to tomorrow'],
  [{ day: '2024-01-13', time: null }, 'Moved to Sat'],
  // The task is already due on that day, so only its time changes.
  [{ day: '2024-01-01', time: '17:00' }, 'Moved to 5pm'],
  [{ day: '2024-03-18', time: null }, 'Moved to Mon 18 Mar'],
  [{ day: 'some day', time: null }, 'Moved to that day'],
])('after moving a task, says "$1"', (target, words) => {
  expect(moveToast(floating, target, { now: NOW, zone: 'UTC' })).toBe(words)
})
