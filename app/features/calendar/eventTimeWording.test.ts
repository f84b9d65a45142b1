import { expect, test } from 'vitest'
import { eventTimeWording, shortEventTime } from './eventTimeWording'
import { event, ZONE } from './testDays'

const overnight = event('Train', '2026-12-24T20:00 to 2026-12-25T08:00')
const voyage = event('Voyage', '2026-12-24T20:00 to 2026-12-26T08:00')

test.each([
  [
    'in the morning',
    event('Talk', '2026-12-24T08:00 to 2026-12-24T09:30'),
    '24',
    '9–10:30am',
    '9am',
  ],
  ['its evening', overnight, '24', '9pm–9am', '9pm'],
  ['its morning', overnight, '25', 'until 9am', 'until 9am'],
  ['the day after', overnight, '26', null, null],
  ['a day and an hour', event('Hike', '2026-12-24T08:00 to 2026-12-25T09:00'), '24', '9am', '9am'],
  ['its first day', voyage, '24', '9pm', '9pm'],
  ['its whole day', voyage, '25', 'all day', null],
  ['its last day', voyage, '26', 'until 9am', 'until 9am'],
  ['a day', event('Fair', '2026-12-24'), '24', 'all day', null],
])('shows the time of an event as "$3": %s', (_day, one, day, time, short) => {
  expect(eventTimeWording(one, `2026-12-${day}`, ZONE)).toBe(time)
  expect(shortEventTime(one, `2026-12-${day}`, ZONE)).toBe(short)
})
