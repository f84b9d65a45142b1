import { type EventTimes, eventTimesOf } from '@fendles/core/events/eventTimes'
import { expect, test } from 'vitest'
import { spanOfEvent, whenOfEdit, whenOfSpan } from './eventSpan'
import { setEndMinute, setStartMinute, timedSpan } from './whenSpan'

const BERLIN = 'Europe/Berlin'

function timed(start: string, end: string | null): EventTimes {
  const at = (clock: string) => `2024-05-03T${clock}:20.000Z`
  return { startsAt: at(start), endsAt: end && at(end), allDay: false, timezone: BERLIN }
}

test.each([
  ['with a short length', timed('10:00', '10:05'), [720, 725], false],
  ['without an end', timed('10:00', null), [720, 780], true],
  ['that ends when it starts', timed('10:00', '10:00'), [720, 780], true],
])('calculates the span of an event %s', (_case, event, [startMinute, endMinute], openEnded) => {
  expect(spanOfEvent(event, BERLIN)).toEqual({
    span: { startDay: '2024-05-03', startMinute, endDay: '2024-05-03', endMinute },
    openEnded,
  })
})

test('keeps an all-day event unchanged in any time zone', () => {
  const when = { allDay: true, day: '2024-05-03', lastDay: '2024-05-05' } as const
  const event = eventTimesOf(when, 'Pacific/Auckland')
  const found = event && spanOfEvent(event, BERLIN)
  expect(found && whenOfSpan(found.span, BERLIN)).toEqual(when)
})

test('an event without an end gets one only if its length is changed', () => {
  const before = spanOfEvent(timed('10:00', null), BERLIN)
  if (before === null) throw new Error('The event should have a start.')
  const moved = setStartMinute(before.span, 840)
  expect(whenOfEdit(moved, before, BERLIN)).toEqual({
    startsAt: '2024-05-03T12:00:00.000Z',
    endsAt: null,
  })
  expect(whenOfEdit(setEndMinute(moved, 930), before, BERLIN)).toEqual({
    startsAt: '2024-05-03T12:00:00.000Z',
    endsAt: '2024-05-03T13:30:00.000Z',
  })
  // A new event always has an end.
  expect(whenOfSpan(timedSpan('2024-05-03', 840), BERLIN)).toHaveProperty(
    'endsAt',
    '2024-05-03T13:00:00.000Z',
  )
})

test('keeps the length of an event in the hour that is skipped when the clocks change', () => {
  expect(whenOfSpan(timedSpan('2027-03-28', 150, 30), BERLIN)).toEqual({
    startsAt: '2027-03-28T01:30:00.000Z',
    endsAt: '2027-03-28T02:00:00.000Z',
  })
})

test.each([
  [
    'the whole event',
    '2024-03-31',
    150,
    180,
    '2024-03-31T01:30:00.000Z',
    '2024-03-31T02:00:00.000Z',
  ],
  [
    'the end of the event',
    '2024-03-31',
    90,
    150,
    '2024-03-31T00:30:00.000Z',
    '2024-03-31T01:30:00.000Z',
  ],
])(
  'an event ends after its start, even if the clocks skip %s',
  (_skipped, day, from, to, startsAt, endsAt) => {
    expect(whenOfSpan(timedSpan(day, from, to - from), BERLIN)).toEqual({ startsAt, endsAt })
  },
)

test('keeps the length of an event in the hour that is repeated when the clocks change', () => {
  const [startsAt, endsAt] = ['2024-10-27T00:45:00.000Z', '2024-10-27T01:15:00.000Z']
  const event = { startsAt, endsAt, allDay: false, timezone: BERLIN }
  const found = spanOfEvent(event, BERLIN)
  expect(found).toEqual({ span: timedSpan('2024-10-27', 165, 30), openEnded: false })
})
