import * as fc from 'fast-check'
import { describe, expect, test, vi } from 'vitest'
import {
  dayDiffInZone,
  dayKeyInZone,
  getDeviceTimezone,
  instantToWall,
  isValidZoneName,
  offsetAt,
  readableZone,
  wallClockInZone,
  wallToInstant,
  zonedDayRangeUtc,
  zonedMonthRangeUtc,
  zonedWeekRangeForInstant,
  zonedYearRangeUtc,
} from './zones'

const NEW_YORK = 'America/New_York'

test.each([
  ['a short day', '2024-03-10', NEW_YORK, '2024-03-10T05:00', '2024-03-11T04:00'],
  ['a long day', '2024-11-03', NEW_YORK, '2024-11-03T04:00', '2024-11-04T05:00'],
  ['a month end', '2024-01-31', 'UTC', '2024-01-31T00:00', '2024-02-01T00:00'],
  [
    'a day that begins at 01:00',
    '2024-03-10',
    'America/Havana',
    '2024-03-10T05:00',
    '2024-03-11T04:00',
  ],
  [
    'a day that begins at 01:00',
    '2018-11-04',
    'America/Sao_Paulo',
    '2018-11-04T03:00',
    '2018-11-05T02:00',
  ],
  [
    'a day that begins at 01:00',
    '2024-03-31',
    'Asia/Beirut',
    '2024-03-30T22:00',
    '2024-03-31T21:00',
  ],
  [
    'a day with two midnights',
    '2024-11-03',
    'America/Havana',
    '2024-11-03T04:00',
    '2024-11-04T05:00',
  ],
  [
    'a day that is half an hour longer',
    '2024-04-07',
    'Australia/Lord_Howe',
    '2024-04-06T13:00',
    '2024-04-07T13:30',
  ],
  ['a day that was skipped', '2011-12-30', 'Pacific/Apia', '2011-12-30T10:00', '2011-12-30T10:00'],
])('returns the start and end of %s: %s in %s', (_case, day, zone, start, end) => {
  expect(zonedDayRangeUtc(day, zone)).toEqual({ start: `${start}:00.000Z`, end: `${end}:00.000Z` })
})

test.each([
  ['skipped', NEW_YORK, '2024-03-10T02:30Z', '2024-03-10T07:30Z'],
  ['repeated', NEW_YORK, '2024-11-03T01:30Z', '2024-11-03T05:30Z'],
  ['skipped', 'Europe/London', '2024-03-31T01:30Z', '2024-03-31T01:30Z'],
  ['repeated', 'Europe/London', '2024-10-27T01:30Z', '2024-10-27T00:30Z'],
  ['skipped', 'Australia/Lord_Howe', '2024-10-06T02:15Z', '2024-10-05T15:45Z'],
  ['repeated', 'Australia/Lord_Howe', '2024-04-07T01:45Z', '2024-04-06T14:45Z'],
])('converts a %s local time in %s to UTC', (_case, zone, wall, utc) => {
  expect(wallToInstant(Date.parse(wall), zone)).toBe(Date.parse(utc))
})

test('returns the start and end of weeks, months and years around New Year', () => {
  expect(zonedWeekRangeForInstant('2025-01-06T04:59:59.999Z', NEW_YORK)).toEqual({
    start: '2024-12-30T05:00:00.000Z',
    end: '2025-01-06T05:00:00.000Z',
  })
  expect(zonedMonthRangeUtc('2024-12', NEW_YORK).end).toBe('2025-01-01T05:00:00.000Z')
  expect(zonedYearRangeUtc(2024, 'Asia/Tokyo')).toEqual({
    start: '2023-12-31T15:00:00.000Z',
    end: '2024-12-31T15:00:00.000Z',
  })
  // `Date.UTC(50, 0)` would be in 1950.
  expect(zonedYearRangeUtc(50, 'UTC').start).toBe('0050-01-01T00:00:00.000Z')
})

test('counts calendar days between two instants', () => {
  expect(dayDiffInZone('2024-03-09T17:00:00Z', '2024-03-10T16:00:00Z', NEW_YORK)).toBe(1)
  expect(dayDiffInZone('2024-01-02T05:30:00Z', '2024-01-02T04:30:00Z', NEW_YORK)).toBe(-1)
})

test('replaces an invalid time zone with UTC', () => {
  for (const name of [undefined, '', 'Mars/Olympus', '+05:00']) {
    expect(readableZone(name)).toBe('UTC')
  }
  expect(readableZone(NEW_YORK)).toBe(NEW_YORK)
})

test('throws if a day or month is requested for an invalid time zone or date', () => {
  expect(() => dayKeyInZone(0, 'Mars/Olympus')).toThrow(RangeError)
  expect(() => zonedDayRangeUtc('2024-01-01', 'Mars/Olympus')).toThrow(RangeError)
  expect(() => zonedDayRangeUtc('soon', 'UTC')).toThrow(RangeError)
  expect(() => zonedMonthRangeUtc('2024', 'UTC')).toThrow(RangeError)
  expect(() => dayKeyInZone('soon', 'UTC')).toThrow(RangeError)
})

test('uses UTC if the device doesn’t know its time zone', () => {
  const { resolvedOptions } = Intl.DateTimeFormat.prototype
  const spy = vi.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions')
  spy.mockImplementation(function (this: Intl.DateTimeFormat) {
    return { ...resolvedOptions.call(this), timeZone: 'Etc/Unknown' }
  })
  expect(getDeviceTimezone()).toBe('UTC')
  spy.mockRestore()
})

describe('over many zones and instants', () => {
  const zones = Intl.supportedValuesOf('timeZone')
  const instants = fc.integer({ min: Date.UTC(1970, 0), max: Date.UTC(2040, 0) })

  test('returns the same local time as the platform', () =>
    fc.assert(
      fc.property(fc.constantFrom(...zones), instants, (zone, instant) => {
        const shown = new Intl.DateTimeFormat('en-US', {
          timeZone: zone,
          hourCycle: 'h23',
          dateStyle: 'short',
          timeStyle: 'medium',
        }).format(instant)
        const { year, month, day, hour, minute, second } = wallClockInZone(instant, zone)
        const clock = [hour, minute, second].map((part) => String(part).padStart(2, '0')).join(':')
        expect(`${month}/${day}/${String(year).slice(2)}, ${clock}`).toBe(shown)
      }),
      { seed: 1, numRuns: 400 },
    ))

  test('converts local time to an instant that has this local time', () =>
    fc.assert(
      fc.property(fc.constantFrom(...zones), instants, (zone, instant) => {
        const wall = instantToWall(instant, zone)
        expect(instantToWall(wallToInstant(wall, zone), zone)).toBe(wall)
      }),
      { seed: 1, numRuns: 2000 },
    ))

  test('stays correct when the offset caches are full and get cleared', () => {
    const day = 86_400_000
    for (let n = 0; n < 45_000; n += 1) offsetAt(zones[n % 3] ?? 'UTC', n * day)
    expect(offsetAt(NEW_YORK, Date.UTC(2024, 2, 10, 6, 59))).toBe(-5 * 3_600_000)
    expect(offsetAt(NEW_YORK, Date.UTC(2024, 2, 10, 7))).toBe(-4 * 3_600_000)
    expect(zones.every(isValidZoneName)).toBe(true)
  })
})
