import { expect, test } from 'vitest'
import { daySpoken } from './daySpoken'
import { daysWith, event, task, ZONE } from './testDays'

const TODAY = '2026-12-24'
const done = { state: 'done', stateAt: '2026-12-22T10:00:00.000Z' } as const

test.each([
  ['2026-12-24', {}, 'Thursday 24 December, today, no events or tasks'],
  ['2027-01-04', {}, 'Monday 4 January 2027, no events or tasks'],
  [
    '2026-12-24',
    {
      // In UTC. `ZONE` is an hour ahead.
      events: [event('Standup', '2026-12-24T08:00 to 2026-12-24T08:30')],
      savedNotes: { [TODAY]: 2 },
    },
    'Thursday 24 December, today. Standup 9 to 9:30am; 2 notes',
  ],
  [
    '2026-12-24',
    { tasks: [task('Call Sam', '2026-12-11'), task('Pay', '2026-12-24', { dueTime: '17:00' })] },
    'Thursday 24 December, today. Call Sam, overdue since Friday 11 December; Pay 5pm',
  ],
  [
    '2026-12-22',
    { tasks: [task('Call Sam', '2026-12-20', done)] },
    'Tuesday 22 December. No events. Done: Call Sam',
  ],
  [
    '2026-12-26',
    { unknown: { failed: 'events', loading: 'tasks' } },
    'Saturday 26 December, couldn’t load events, tasks not loaded yet',
  ],
  [
    '2026-12-26',
    {
      unknown: { failed: '', loading: 'tasks' },
      loaded: { from: '2026-12-01', to: '2026-12-26' },
    },
    'Saturday 26 December, no events or tasks',
  ],
])('describes a day as “$2”', (day, data, spoken) => {
  const contents = daysWith(data)(day)
  const shown = contents.things.length
  expect(daySpoken(contents, { todayKey: TODAY, zone: ZONE, shown })).toBe(
    `${spoken}. Open the day`,
  )
})

test('names only as many events as are shown, and counts the others', () => {
  const events = ['A', 'B', 'C'].map((name) => event(name, '2026-12-25'))
  const spoken = daySpoken(daysWith({ events })('2026-12-25'), {
    todayKey: TODAY,
    zone: ZONE,
    shown: 1,
  })
  expect(spoken).toBe('Friday 25 December. A all day; and 2 more. Open the day')
})

test('counts tasks completed today without listing them', () => {
  const tasks = [task('Call Sam', TODAY, { ...done, stateAt: '2026-12-24T09:00:00.000Z' })]
  const day = daysWith({ tasks })(TODAY)
  expect(day.things).toEqual([])
  expect(daySpoken(day, { todayKey: TODAY, zone: ZONE, shown: 0 })).toContain('today, 1 done.')
})
