import { expect, test } from 'vitest'
import { eventTimeWording, shortEventTime } from './eventTimeWording'
import { event, ZONE } from './testDays'

// The times of events are in UTC. `ZONE` is an hour ahead.
const overnight = event('Train', '2026-12-24T20:00 to 2026-12-25T08:00')
const voyage = event('Voyage', '2026-12-24T20:00 to 2026-12-26T08:00')

test.each([
  [
    'a morning event',
    event('Talk', '2026-12-24T08:00 to 2026-12-24T09:30'),
    '24',
    '9–10:30am',
    '9am',
  ],
  ['the evening of an overnight event', overnight, '24', '9pm–9am', '9pm'],
  ['the morning of an overnight event', overnight, '25', 'until 9am', 'until 9am'],
  ['the day after an overnight event', overnight, '26', null, null],
  [
    'the first day of an event of 25 hours',
    event('Hike', '2026-12-24T08:00 to 2026-12-25T09:00'),
    '24',
    '9am',
    '9am',
  ],
  ['the first of three days', voyage, '24', '9pm', '9pm'],
  ['the second of three days', voyage, '25', 'all day', null],
  ['the last of three days', voyage, '26', 'until 9am', 'until 9am'],
  ['an all-day event', event('Fair', '2026-12-24'), '24', 'all day', null],
])('finds the time to show for %s', (_day, one, day, time, short) => {
  expect(eventTimeWording(one, `2026-12-${day}`, ZONE)).toBe(time)
  expect(shortEventTime(one, `2026-12-${day}`, ZONE)).toBe(short)
})
