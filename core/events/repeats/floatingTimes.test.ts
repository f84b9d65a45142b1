import { expect, test } from 'vitest'
import { floatingTimesOf } from './floatingTimes'

test('converts a time to the clock time in a zone', () => {
  const times = { startsAt: '2027-07-01T12:00:00.000000Z', endsAt: 'not a time' }
  expect(floatingTimesOf(times, 'Europe/Paris')).toEqual({
    startsAt: '2027-07-01T14:00:00.000Z',
    endsAt: null,
    allDay: false,
    timezone: null,
  })
})
