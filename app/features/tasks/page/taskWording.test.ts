import { expect, test } from 'vitest'
import { repeatRowWording } from './taskWording'

const NOW = Date.parse('2026-03-04T23:30:00Z')
const FRIDAYS = {
  dueOn: '2026-03-06',
  dueTime: null,
  dueZone: null,
  recurrence: 'FREQ=WEEKLY;BYDAY=FR',
  state: 'open',
  parentTaskId: null,
} as const

test.each([
  ['an open task', FRIDAYS, 'UTC', { text: 'Every Friday', fact: 'Then: Fri 13' }],
  ['an overdue task', { ...FRIDAYS, dueOn: '2026-02-20' }, 'UTC', { fact: 'Then: Fri 6' }],
  [
    'a daily task, just before midnight',
    { ...FRIDAYS, recurrence: 'FREQ=DAILY', dueOn: '2026-03-04' },
    'UTC',
    { fact: 'Then: Tomorrow' },
  ],
  [
    'a daily task, in a time zone where the next day has begun',
    { ...FRIDAYS, recurrence: 'FREQ=DAILY', dueOn: '2026-03-04' },
    'Asia/Tokyo',
    { fact: 'Then: Tomorrow' },
  ],
  [
    'a daily task on Friday evening in New York, which is Saturday in Tokyo',
    { ...FRIDAYS, recurrence: 'FREQ=DAILY', dueTime: '20:00', dueZone: 'America/New_York' },
    'Asia/Tokyo',
    { fact: 'Then: Sun 8' },
  ],
  ['a task that doesn’t repeat', { ...FRIDAYS, recurrence: null }, 'UTC', { text: 'Never' }],
])('describes the repeat of %s', (_case, task, zone, words) => {
  expect(repeatRowWording(task, undefined, { now: NOW, zone })).toMatchObject(words)
})

test('says when a completed task comes again, unless its next task was deleted', () => {
  const done = { ...FRIDAYS, state: 'done' } as const
  const next = { dueOn: '2026-03-14', dueTime: null, dueZone: null }
  const at = { now: NOW, zone: 'UTC' }
  expect(repeatRowWording(done, next, at)).toMatchObject({ fact: 'Comes again: Sat 14' })
  expect(repeatRowWording(done, undefined, at)).toEqual({ text: 'Every Friday' })
})
