import { expect, test } from 'vitest'
import { idFrom } from '../../ids/recordId'
import { expandSeries, type OccurrenceRow, type Series } from './expandSeries'
import { occurrenceId } from './occurrenceId'

const NEW_YORK = 'America/New_York'

// Mondays at nine in New York, for an hour.
const weekly: Series = {
  id: idFrom('Series'),
  startsAt: '2027-02-01T14:00:00.000000Z',
  endsAt: '2027-02-01T15:00:00.000000Z',
  allDay: false,
  timezone: NEW_YORK,
  repeatRule: 'FREQ=WEEKLY',
}

const occurrenceRow = (
  occurrenceStart: string,
  changes: Partial<OccurrenceRow> = {},
): OccurrenceRow => ({
  id: idFrom('row'),
  occurrenceOf: idFrom('Series'),
  occurrenceStart,
  startsAt: null,
  endsAt: null,
  allDay: false,
  timezone: NEW_YORK,
  hiddenInFendles: false,
  ...changes,
})

function expand(
  changes: Partial<Series>,
  [from, to]: [from: string, to: string],
  {
    occurrenceRows = [],
    viewerZone = 'UTC',
  }: { occurrenceRows?: OccurrenceRow[]; viewerZone?: string } = {},
) {
  const series = { ...weekly, ...changes }
  return expandSeries({ series, occurrenceRows, from: utc(from), to: utc(to), viewerZone })
}

const utc = (text: string) => `${text.padEnd(16, 'T00:00')}:00.000Z`

// Starts and ends are in UTC. The clocks change on March 14 in New York and on March 28 in Beirut.
test.each([
  [
    'a series keeps its clock time and length when the clocks change',
    { startsAt: utc('2027-03-08T14:00'), endsAt: utc('2027-03-08T15:00') },
    ['2027-03-14', '2027-03-16'],
    [['2027-03-15T13:00', '2027-03-15T14:00']],
  ],
  [
    'an occurrence at 2:30 is shown at 3:30 on the day the clocks skip that hour',
    { startsAt: utc('2027-03-13T07:30'), endsAt: null, repeatRule: 'FREQ=DAILY' },
    ['2027-03-13', '2027-03-16'],
    [['2027-03-13T07:30'], ['2027-03-14T07:30'], ['2027-03-15T06:30']],
  ],
  [
    'an excluded occurrence is left out, even if the clocks skip its time',
    {
      startsAt: utc('2027-03-13T07:30'),
      endsAt: null,
      repeatRule: 'FREQ=DAILY\nEXDATE;TZID=America/New_York:20270314T023000',
    },
    ['2027-03-13', '2027-03-16'],
    [['2027-03-13T07:30'], ['2027-03-15T06:30']],
  ],
  [
    'an all-day occurrence starts at 1:00 if the clocks skip midnight',
    {
      startsAt: utc('2027-03-26T22:00'),
      endsAt: null,
      allDay: true,
      timezone: 'Asia/Beirut',
      repeatRule: 'FREQ=DAILY',
    },
    ['2027-03-26', '2027-03-29'],
    [['2027-03-26T22:00'], ['2027-03-27T22:00'], ['2027-03-28T21:00']],
  ],
  [
    'a two-day event stays two days long, even if its first occurrence ends at a skipped midnight',
    {
      startsAt: utc('2027-03-25T22:00'),
      endsAt: utc('2027-03-27T22:00'),
      allDay: true,
      timezone: 'Asia/Beirut',
      repeatRule: 'FREQ=WEEKLY',
    },
    ['2027-03-26', '2027-04-05'],
    [
      ['2027-03-25T22:00', '2027-03-27T22:00'],
      ['2027-04-01T21:00', '2027-04-03T21:00'],
    ],
  ],
  [
    'a series keeps its clock time when the clocks change by half an hour',
    {
      startsAt: utc('2027-04-02T22:00'),
      endsAt: utc('2027-04-02T23:00'),
      timezone: 'Australia/Lord_Howe',
      repeatRule: 'FREQ=DAILY',
    },
    ['2027-04-02', '2027-04-05'],
    [
      ['2027-04-02T22:00', '2027-04-02T23:00'],
      ['2027-04-03T22:30', '2027-04-03T23:30'],
      ['2027-04-04T22:30', '2027-04-04T23:30'],
    ],
  ],
  [
    'an occurrence that began before the range but ends in it is included',
    { endsAt: utc('2027-02-01T16:00') },
    ['2027-02-01T15:00', '2027-02-08'],
    [['2027-02-01T14:00', '2027-02-01T16:00']],
  ],
  [
    'an occurrence that has no end and began before the range is left out',
    { endsAt: null },
    ['2027-02-01T14:01', '2027-02-08T14:00'],
    [],
  ],
  [
    'the start of a series counts as its first occurrence, even if the rule doesn’t match it',
    { endsAt: null, repeatRule: 'FREQ=WEEKLY;COUNT=3;BYDAY=TU' },
    ['2027-02-01', '2028-01-01'],
    [['2027-02-01T14:00'], ['2027-02-02T14:00'], ['2027-02-09T14:00']],
  ],
  [
    'a whole day or a single time can be excluded',
    {
      endsAt: null,
      repeatRule: 'FREQ=DAILY;BYHOUR=9,12\nEXDATE:20270202\nEXDATE:20270203T140000Z',
    },
    ['2027-02-02', '2027-02-04'],
    [['2027-02-03T17:00']],
  ],
  [
    'an added occurrence appears once if the rule has it too, and not at all if it is excluded',
    {
      endsAt: null,
      repeatRule:
        'RRULE:FREQ=WEEKLY;UNTIL=20270208\nRDATE:20270208T090000,20270209,20270210\nEXDATE:20270210',
    },
    ['2027-02-02', '2028-01-01'],
    [['2027-02-08T14:00'], ['2027-02-09T14:00']],
  ],
] as const)('%s', (_case, changes, [from, to], expected) => {
  const { occurrences, problem } = expand(changes, [from, to])
  expect(occurrences.map(({ startsAt, endsAt }) => [startsAt, endsAt])).toEqual(
    expected.map(([start, end]) => [utc(start), end ? utc(end) : null]),
  )
  expect(problem).toBeNull()
})

test('shows a series without a time zone at the same clock time wherever the viewer is', () => {
  const floating = { startsAt: utc('2027-02-01T09:00'), endsAt: null, timezone: null }
  const { occurrences } = expand(floating, ['2027-02-08', '2027-02-09'], {
    viewerZone: 'Asia/Tokyo',
  })
  expect(occurrences.map(({ startsAt }) => startsAt)).toEqual([utc('2027-02-08T00:00')])
  expect(occurrences[0]?.occurrenceStart).toBe('2027-02-08T09:00:00')
})

test('replaces computed occurrences with their stored rows', () => {
  const occurrenceRows = [
    occurrenceRow('2027-02-08T09:00:00', {
      id: idFrom('moved'),
      startsAt: utc('2027-02-10T14:00'),
    }),
    // If an occurrence has two rows, the one with the smaller id counts.
    occurrenceRow('2027-02-15T09:00:00', { id: idFrom('b') }),
    occurrenceRow('2027-02-15T09:00:00', { id: idFrom('a') }),
    occurrenceRow('2027-02-22T09:00:00', { id: idFrom('hidden'), hiddenInFendles: true }),
    occurrenceRow('2027-02-01T09:00:00', {
      id: idFrom('of another'),
      occurrenceOf: idFrom('other'),
    }),
  ]
  const { occurrences } = expand({}, ['2027-02-01', '2027-03-01'], { occurrenceRows })
  expect(occurrences.map(({ id, startsAt }) => [id, startsAt])).toEqual([
    [occurrenceId(weekly.id, { months: 0, rest: 0 }), utc('2027-02-01T14:00')],
    ['moved', utc('2027-02-10T14:00')],
    ['a', utc('2027-02-15T14:00')],
  ])
})

test('reports a rule that can’t be expanded and keeps the known occurrences', () => {
  const stretch: [string, string] = ['2027-01-01', '2028-01-01']
  const unreadable = expand({ repeatRule: 'FREQ=SOMETIMES' }, stretch)
  expect(unreadable.problem).toEqual({
    kind: 'unreadable',
    reason: 'The frequency SOMETIMES is not known.',
  })
  expect(unreadable.occurrences.map(({ startsAt }) => startsAt)).toEqual([utc('2027-02-01T14:00')])
  const occurrenceRows = [occurrenceRow('2027-02-08T09:00:00')]
  const tooMany = expand({ repeatRule: 'FREQ=SECONDLY' }, stretch, { occurrenceRows })
  expect(tooMany.problem?.kind).toBe('too_many')
  expect(tooMany.occurrences.map(({ startsAt }) => startsAt)).toEqual([
    utc('2027-02-01T14:00'),
    utc('2027-02-08T14:00'),
  ])
  const everyMinute = `FREQ=DAILY;BYHOUR=${[...Array(24).keys()]};BYMINUTE=${[...Array(60).keys()]}`
  for (const repeatRule of [everyMinute, 'FREQ=MINUTELY;INTERVAL=20']) {
    const oneDay = expand({ repeatRule }, ['2027-02-03', '2027-02-04'])
    expect(oneDay).toMatchObject({ occurrences: [], problem: { kind: 'too_many' } })
  }
})
