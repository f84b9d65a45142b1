import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { taskRow } from '@fendles/core/tasks/testTaskRow'
import { expect, test } from 'vitest'
import { event as eventOn } from '../testDays'
import { buildDayPage } from './dayPage'

const day = '2026-03-10'
const nothing = {
  day,
  todayKey: day,
  zone: 'Europe/Berlin',
  events: [],
  tasks: [],
  tickedHere: new Set<never>(),
}

function event(name: string, times: Partial<CalendarEvent>): CalendarEvent {
  return { ...eventOn(name, `${day}T00:00`), endsAt: null, timezone: 'Europe/Berlin', ...times }
}

test.each([
  // "10: 900–990 3–4:30pm" is a block on March 10, from minute 900 to 990 of the day, with the
  // text "3–4:30pm".
  ['in the afternoon', '2026-03-10T14:00:00Z', '2026-03-10T15:30:00Z', ['10: 900–990 3–4:30pm']],
  [
    'that ends after midnight',
    '2026-03-10T21:00:00Z',
    '2026-03-11T01:00:00Z',
    ['10: 1320–1440 10pm–2am to next', '11: 0–120 10pm–2am from previous'],
  ],
  ['until midnight', '2026-03-10T21:00:00Z', '2026-03-10T23:00:00Z', ['10: 1320–1440 10pm–12am']],
  ['without an end', '2026-03-10T14:00:00Z', null, ['10: 900–900 3pm']],
  [
    'over several days',
    '2026-03-09T09:00:00Z',
    '2026-03-11T10:30:00Z',
    [
      '09: 600–1440 10am to next',
      '10: 0–1440 all day from previous to next',
      '11: 0–690 until 11:30am from previous',
    ],
  ],
  [
    'from midnight to midnight',
    '2026-03-09T23:00:00Z',
    '2026-03-10T23:00:00Z',
    ['10: 0–1440 12am'],
  ],
])('places an event %s', (_name, startsAt, endsAt, expected) => {
  const events = [event('Choir', { startsAt, endsAt })]
  const parts = ['2026-03-09', '2026-03-10', '2026-03-11'].flatMap((key) =>
    buildDayPage({ ...nothing, day: key, events }).blocks.map((block) =>
      [
        `${key.slice(8)}: ${block.from}–${block.to} ${block.subLine}`,
        block.continuesFromPrevious && 'from previous',
        block.continuesToNext && 'to next',
      ]
        .filter(Boolean)
        .join(' '),
    ),
  )
  expect(parts).toEqual(expected)
})

test('shows the place before the time', () => {
  const events = [event('Choir', { startsAt: '2026-03-10T14:00:00Z', placeName: 'Town hall' })]
  expect(buildDayPage({ ...nothing, events }).blocks).toMatchObject([
    { subLine: 'Town hall · 3pm', spokenLabel: 'Choir, at Town hall, 3pm' },
  ])
})

test('above the hours, lists overdue tasks, then all-day events, then tasks due without a time', () => {
  const { band, chips, done } = buildDayPage({
    ...nothing,
    events: [event('beta', { allDay: true }), event('Alpha', { allDay: true })],
    tasks: [
      taskRow('Water the plants', { dueOn: day }),
      taskRow('Call the bank', { dueOn: day, dueTime: '07:30' }),
      taskRow('Taxes', { dueOn: '2026-03-07' }),
      taskRow('Shoes', { dueOn: day, state: 'done', stateAt: '2026-03-10T09:00:00Z' }),
      taskRow('Later', { dueOn: '2026-03-12' }),
    ],
  })
  const rows = band.map((row) =>
    row.kind === 'event' ? row.event.name : [row.task.text, row.late].filter(Boolean).join(', '),
  )
  expect(rows).toEqual(['Taxes, Sat', 'Alpha', 'beta', 'Water the plants'])
  expect(chips).toMatchObject([{ minute: 450, task: { text: 'Call the bank' } }])
  expect(done).toMatchObject([{ text: 'Shoes' }])
})

test('keeps a task on the page where it was ticked, until it is reopened', () => {
  const ticked = taskRow('Shoes', {
    dueOn: '2026-03-12',
    state: 'done',
    stateAt: '2026-03-10T09:00:00Z',
  })
  const later = { ...nothing, day: '2026-03-12', tasks: [ticked] }
  expect(buildDayPage(later).done).toEqual([])
  expect(buildDayPage({ ...later, tickedHere: new Set([ticked.id]) }).done).toEqual([ticked])
  const reopened = { ...ticked, state: 'open' as const, dueOn: '2026-03-14' }
  const page = { ...later, tasks: [reopened], tickedHere: new Set([ticked.id]) }
  expect(buildDayPage(page)).toMatchObject({ band: [], done: [] })
})
