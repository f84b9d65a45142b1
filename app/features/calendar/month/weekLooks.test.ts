import { shiftDay } from '@fendles/core/dates/dayKeys'
import { expect, test } from 'vitest'
import type { CalendarDays } from '../calendarDays'
import { daysWith, event, task, ZONE } from '../testDays'
import { weekBars } from './weekBars'
import { lineHeightsFor } from './weekLayout'
import { weekPills } from './weekPills'
import { weekSpans } from './weekSpans'

const week = (days: CalendarDays, monday = '2026-12-21') =>
  Array.from({ length: 7 }, (_, column) => days(shiftDay(monday, column)))

const lines = lineHeightsFor(1)
const pills = (days: CalendarDays, height: number, showsTimes = false) =>
  weekPills(week(days), { height, lines, zone: ZONE, showsTimes })
/** The height of a week with room for this many names, and for the line that counts the rest. */
const roomFor = (names: number) => lines.date + names * (lines.event + 2) + lines.more + 4

test('draws multi-day events across their days and into the next week', () => {
  const days = daysWith({
    events: [
      event('Fair', '2026-12-26 to 2026-12-28'),
      event('Visit', '2026-12-27T08:00 to 2026-12-28T08:00'),
      // Shorter than a day, so it isn’t drawn across two days.
      event('Party', '2026-12-22T21:00 to 2026-12-23T01:00'),
      event('Rest', '2026-12-21 to 2026-12-22'),
    ],
  })
  const spansOfWeek = (monday: string) =>
    weekSpans(week(days, monday), ZONE).map((span) => [
      span.event.name,
      `${span.from}-${span.to}`,
      span.lane,
      span.beganBefore,
      span.goesOn,
    ])
  expect(spansOfWeek('2026-12-21')).toEqual([
    ['Rest', '0-1', 0, false, false],
    ['Fair', '5-6', 0, false, true],
    ['Visit', '6-6', 1, false, true],
  ])
  expect(spansOfWeek('2026-12-28')).toEqual([
    ['Fair', '0-0', 0, true, false],
    ['Visit', '0-0', 1, true, false],
  ])
})

test('counts a hidden multi-day event on each of its days', () => {
  const events = ['A', 'B', 'C'].map((name) => event(name, '2026-12-21 to 2026-12-23'))
  const tasks = [task('Call', '2026-12-28')]
  const { spans, days } = pills(daysWith({ events, tasks }), roomFor(2))
  expect(spans.map((span) => span.event.name)).toEqual(['A', 'B'])
  expect(days.map(({ rest }) => rest.more)).toEqual([1, 1, 1, 0, 0, 0, 0])
})

test('lists other events and tasks below multi-day events, up to the first that doesn’t fit', () => {
  const events = [
    event('Fair', '2026-12-24 to 2026-12-25'),
    event('Talk', '2026-12-24T08:00 to 2026-12-24T09:00'),
  ]
  const tasks = [task('Call', '2026-12-24')]
  // The talk doesn’t fit, because its time needs a second line.
  const [day] = pills(daysWith({ events, tasks }), roomFor(2), true).days.slice(3)
  expect(day).toMatchObject({ lines: [], rest: { more: 2 } })
  const [high] = pills(daysWith({ events, tasks }), 200, true).days.slice(3)
  expect(high?.lines.map(({ key, time }) => [key.split(':')[0], time])).toEqual([
    ['event', '9am'],
    ['task', null],
  ])
  expect(high?.lines[0]?.top).toBe(lines.date + lines.event + 2)
})

test('draws a bar for each event and task, and if it fits, one for data that is loading', () => {
  const unknown = { failed: '', loading: 'tasks' }
  const counts = [0, 4, 5].map((count) => {
    const events = Array.from({ length: count }, (_, index) => event(`E${index}`, '2026-12-21'))
    const bars = weekBars(week(daysWith({ events, unknown })), { height: 90, lines, zone: ZONE })
    return [bars[0]?.bars.length, bars[0]?.rest.more, bars[0]?.rest.mark]
  })
  expect(counts).toEqual([
    [1, 0, null],
    [5, 0, null],
    [5, 0, 'waiting'],
  ])
})
