import { expect, test } from 'vitest'
import { shiftOccurrences } from './seriesChange'
import { seriesMoveRefusal, shiftedSeriesTimes } from './seriesMove'

const NEW_YORK = 'America/New_York'
const times = (startsAt: string, endsAt: string | null, changes = {}) => ({
  startsAt: `${startsAt}:00.000Z`,
  endsAt: endsAt && `${endsAt}:00.000Z`,
  allDay: false,
  timezone: NEW_YORK as string | null,
  ...changes,
})
const wholeDays = { allDay: true }
const floating = { timezone: null }

test.each([
  // The series, one occurrence before and after it is moved, and the series afterwards.
  [
    'a timed series across a clock change',
    times('2027-02-01T14:00', '2027-02-01T15:00'),
    times('2027-03-15T13:00', '2027-03-15T14:00'),
    times('2027-03-16T14:30', '2027-03-16T16:30'),
    times('2027-02-02T15:30', '2027-02-02T17:30'),
  ],
  [
    'an all-day series',
    times('2027-02-01T05:00', null, wholeDays),
    times('2027-03-15T04:00', null, wholeDays),
    times('2027-03-13T05:00', '2027-03-15T04:00', wholeDays),
    times('2027-01-30T05:00', '2027-02-01T05:00', wholeDays),
  ],
  [
    'a floating series',
    times('2027-02-01T09:00', null, floating),
    times('2027-02-08T09:00', null, floating),
    times('2027-02-09T10:00', '2027-02-09T11:00', floating),
    times('2027-02-02T10:00', '2027-02-02T11:00', floating),
  ],
  [
    'a timed series that becomes all-day',
    times('2027-02-01T14:00', '2027-02-01T15:00'),
    times('2027-03-15T13:00', '2027-03-15T14:00'),
    times('2027-03-15T23:00', null, { ...wholeDays, timezone: 'Europe/Berlin' }),
    times('2027-02-01T23:00', null, { ...wholeDays, timezone: 'Europe/Berlin' }),
  ],
  [
    'an all-day series that becomes timed',
    times('2027-02-01T05:00', null, wholeDays),
    times('2027-03-15T04:00', null, wholeDays),
    times('2027-03-15T13:00', '2027-03-15T14:00'),
    times('2027-02-01T14:00', '2027-02-01T15:00'),
  ],
  [
    'an all-day series that began on a day when the clocks skip midnight',
    times('2027-03-14T05:00', null, { ...wholeDays, timezone: 'America/Havana' }),
    times('2027-03-14T05:00', null, { ...wholeDays, timezone: 'America/Havana' }),
    times('2027-03-15T04:00', '2027-03-17T04:00', { ...wholeDays, timezone: 'America/Havana' }),
    times('2027-03-15T04:00', '2027-03-17T04:00', { ...wholeDays, timezone: 'America/Havana' }),
  ],
])('moves %s along with one of its occurrences', (_case, series, before, after, moved) => {
  const weekly = { ...series, repeatRule: 'FREQ=WEEKLY' }
  expect(shiftedSeriesTimes(weekly, before, after)).toEqual(moved)
})

test('moves a monthly series to the new day of one of its occurrences', () => {
  const monthly = { ...times('2027-01-28T14:00', null), repeatRule: 'FREQ=MONTHLY' }
  const [before, after] = [times('2027-02-28T14:00', null), times('2027-03-05T14:00', null)]
  const moved = shiftedSeriesTimes(monthly, before, after) ?? monthly
  expect(moved).toEqual(times('2027-02-05T14:00', null))
  const occurrences = [{ occurrenceStart: '2027-02-28T09:00:00' }]
  expect(shiftOccurrences(monthly, moved, occurrences)).toEqual([
    { occurrenceStart: '2027-03-05T09:00:00' },
  ])
})

test('a series on the last day of each month stays on it if an occurrence moves by an hour', () => {
  const lastDays = { ...times('2027-01-31T14:00', null), repeatRule: 'FREQ=MONTHLY;BYMONTHDAY=-1' }
  const february = times('2027-02-28T14:00', null)
  const anHourLater = shiftedSeriesTimes(lastDays, february, times('2027-02-28T15:00', null))
  expect(anHourLater).toEqual(times('2027-01-31T15:00', null))
})

test('a monthly series that begins in February can’t move to the 31st', () => {
  const monthly = { ...times('2027-02-28T14:00', null), repeatRule: 'FREQ=MONTHLY' }
  const [before, after] = [times('2027-03-28T13:00', null), times('2027-03-31T13:00', null)]
  expect(shiftedSeriesTimes(monthly, before, after)).toBeNull()
})

test.each([
  [
    'can’t move if some occurrences are excluded',
    'FREQ=WEEKLY;UNTIL=20280101\nexdate:20270208',
    'repeat_has_dates',
  ],
  ['can’t move if it has an end date', 'FREQ=WEEKLY;UNTIL=20280101', 'repeat_has_end'],
  [
    'can’t move to another day if its rule names weekdays',
    'FREQ=WEEKLY;BYDAY=MO',
    'repeat_has_own_days',
  ],
  ['can move to another day if its rule names no days', 'FREQ=WEEKLY', null],
  ['can move to another day if its rule names only hours', 'FREQ=DAILY;BYHOUR=9', null],
])('a series %s', (_case, repeatRule, refusal) => {
  const series = { ...times('2027-02-01T14:00', null), repeatRule }
  expect(seriesMoveRefusal(series, times('2027-02-02T14:00', null))).toBe(refusal)
  // Changing only the length is always possible.
  expect(seriesMoveRefusal(series, times('2027-02-01T14:00', '2027-02-01T16:00'))).toBeNull()
})

test('a series on fixed weekdays can move within its day or become all-day', () => {
  const series = { ...times('2027-02-01T14:00', null), repeatRule: 'FREQ=WEEKLY;BYDAY=MO' }
  expect(seriesMoveRefusal(series, times('2027-02-02T04:00', null))).toBeNull()
  expect(seriesMoveRefusal(series, times('2027-02-01T05:00', null, wholeDays))).toBeNull()
  const wholeTuesday = times('2027-02-02T05:00', null, wholeDays)
  expect(seriesMoveRefusal(series, wholeTuesday)).toBe('repeat_has_own_days')
})
