import { expect, test } from 'vitest'
import { type DateRow, seriesChange, shiftOccurrences } from './seriesChange'

const NEW_YORK = 'America/New_York'

// Mondays at nine in New York, for an hour.
const series = {
  id: 'series',
  name: 'Choir',
  startsAt: '2027-02-01T14:00:00.000000Z' as string | null,
  endsAt: '2027-02-01T15:00:00.000000Z' as string | null,
  allDay: false,
  timezone: NEW_YORK as string | null,
  repeatRule: 'FREQ=WEEKLY' as string | null,
}

const row: DateRow & { name: string } = {
  id: 'row',
  name: 'Choir',
  occurrenceOf: 'series',
  occurrenceStart: '2027-03-15T09:00:00',
  startsAt: '2027-03-15T13:00:00.000000Z',
  endsAt: '2027-03-15T14:00:00.000000Z',
  allDay: false,
  timezone: NEW_YORK,
  overridden: [],
}

const toTuesdayAtTen = {
  startsAt: '2027-02-02T15:00:00.000Z',
  endsAt: '2027-02-02T17:00:00.000Z',
}

test.each([
  [
    'a move',
    row,
    toTuesdayAtTen,
    {
      occurrenceStart: '2027-03-16T10:00:00',
      startsAt: '2027-03-16T14:00:00.000Z',
      endsAt: '2027-03-16T16:00:00.000Z',
    },
  ],
  [
    'a move, but for its own start',
    { ...row, overridden: ['startsAt'] },
    toTuesdayAtTen,
    { occurrenceStart: '2027-03-16T10:00:00', endsAt: '2027-03-15T15:00:00.000Z' },
  ],
  [
    'a change to whole days',
    row,
    { startsAt: '2027-02-01T05:00:00.000Z', endsAt: null, allDay: true },
    {
      occurrenceStart: '2027-03-15',
      startsAt: '2027-03-15T04:00:00.000Z',
      endsAt: null,
      allDay: true,
    },
  ],
  ['a new name', row, { name: 'Band' }, { name: 'Band' }],
])('a stored date follows %s', (_case, dateRow, changes, expected) => {
  const changed = seriesChange(series, changes, [dateRow])
  expect(changed.series).toEqual({ ...series, ...changes })
  expect(changed.rows).toEqual([{ ...dateRow, ...expected }])
})

test.each([
  ['its own name', { ...row, overridden: ['name'] }, { name: 'Band' }],
  ['a repeat rule', row, { repeatRule: 'FREQ=DAILY' }],
  ['another series', { ...row, occurrenceOf: 'other' }, { name: 'Band' }],
  ['the same times in other words', row, { startsAt: '2027-02-01T14:00:00.000Z' }],
])('a stored date stays as it is with %s', (_case, dateRow, changes) => {
  expect(seriesChange(series, changes, [dateRow]).rows).toEqual([])
})

test('start keys move with the start of their series', () => {
  const rows = ['2027-03-15T09:00:00', '2027-03-15', 'soon'].map((occurrenceStart) => ({
    occurrenceStart,
  }))
  const moved = shiftOccurrences(
    '2027-02-01T14:00:00.000Z',
    toTuesdayAtTen.startsAt,
    NEW_YORK,
    rows,
  )
  expect(moved.map(({ occurrenceStart }) => occurrenceStart)).toEqual([
    '2027-03-16T10:00:00',
    '2027-03-16',
    'soon',
  ])
  expect(shiftOccurrences('soon', toTuesdayAtTen.startsAt, NEW_YORK, rows)).toEqual(rows)
})
