import * as fc from 'fast-check'
import rrule from 'rrule'
import { expect, test } from 'vitest'
import { occurrencesOfRule } from './occurrencesOfRule'
import { readRule } from './readRule'

const start = Date.UTC(2024, 0, 31, 9, 30, 15)

function occurrencesOf(text: string, from: number, to: number): number[] | null {
  return occurrencesOfRule(readRule(text), start, from, to)
}

test('returns [] for a rule that never matches, and null if checking would take too long', () => {
  const century = start + 36_500 * 86_400_000
  expect(occurrencesOf('FREQ=DAILY;BYMONTH=2;BYMONTHDAY=30', start, century)).toEqual([])
  expect(occurrencesOf('FREQ=SECONDLY;BYHOUR=9;BYMINUTE=0;BYSECOND=0', start, century)).toBeNull()
})

test('a rule with week numbers but no weekday uses the weekday of its start', () => {
  const year = [Date.UTC(2025, 0), Date.UTC(2026, 0)] as const
  expect(occurrencesOf('FREQ=YEARLY;BYWEEKNO=1,-1', ...year)).toEqual([
    Date.UTC(2025, 0, 1, 9, 30, 15),
    Date.UTC(2025, 11, 24, 9, 30, 15),
    Date.UTC(2025, 11, 31, 9, 30, 15),
  ])
})

// These random rules avoid what the `rrule` library gets wrong: unsorted lists, "1MO" next to "TU",
// `BYSETPOS` in an incomplete first week, and `BYSETPOS=-5` in a month with only four matches.
const list = (min: number, max: number) =>
  fc
    .uniqueArray(
      fc.integer({ min, max }).filter((n) => n !== 0),
      { minLength: 1, maxLength: 3 },
    )
    .map((numbers) => numbers.sort((a, b) => a - b).join())
const weekdays = fc.uniqueArray(fc.constantFrom('MO', 'TU', 'WE', 'TH', 'FR', 'SA', 'SU'), {
  minLength: 1,
  maxLength: 3,
})

function ruleText(freq: string, parts: Record<string, fc.Arbitrary<unknown>>) {
  return fc
    .record(parts, { requiredKeys: [] })
    .map((given) =>
      [`FREQ=${freq}`, ...Object.entries(given).map(([name, value]) => `${name}=${value}`)].join(
        ';',
      ),
    )
}

const interval = fc.integer({ min: 1, max: 5 })
const clock = { BYHOUR: list(1, 23), BYMINUTE: list(1, 59) }
const WKST = fc.constantFrom('MO', 'SU', 'WE')
const numbered = fc.uniqueArray(fc.constantFrom('1MO', '-1FR', '2SU', '-2WE', '5TH', '3SA'), {
  minLength: 1,
  maxLength: 3,
})
const rules = fc.oneof(
  ruleText('YEARLY', { INTERVAL: interval, BYMONTH: list(1, 12), BYDAY: numbered, WKST }),
  ruleText('YEARLY', { INTERVAL: interval, BYMONTHDAY: list(-31, 31), BYMONTH: list(1, 12) }),
  ruleText('YEARLY', { INTERVAL: interval, BYYEARDAY: list(-366, 366), BYDAY: weekdays }),
  ruleText('YEARLY', { INTERVAL: interval, WKST }).chain((text) =>
    fc
      .tuple(list(-50, 53), weekdays)
      .map(([weeks, days]) => `${text};BYWEEKNO=${weeks};BYDAY=${days}`),
  ),
  ruleText('MONTHLY', { INTERVAL: interval, BYMONTH: list(1, 12), BYDAY: numbered, ...clock }),
  ruleText('MONTHLY', { INTERVAL: interval, BYMONTHDAY: list(-31, 31), BYDAY: weekdays }),
  ruleText('WEEKLY', { INTERVAL: interval, BYMONTH: list(1, 12), BYDAY: weekdays, WKST, ...clock }),
  ruleText('DAILY', { INTERVAL: interval, BYMONTH: list(1, 12), BYDAY: weekdays, ...clock }),
  ruleText('HOURLY', { INTERVAL: fc.constantFrom(1, 5, 7), BYMONTHDAY: list(-31, 31), ...clock }),
  ruleText('MINUTELY;INTERVAL=77', { BYDAY: weekdays }),
)
const withPosition = fc
  .tuple(
    fc.constantFrom('YEARLY', 'MONTHLY'),
    interval,
    weekdays,
    fc.constantFrom(1, -1),
    list(1, 23),
  )
  .map(
    ([freq, every, days, positions, hours]) =>
      `FREQ=${freq};INTERVAL=${every};BYDAY=${days};BYHOUR=${hours};BYSETPOS=${positions}`,
  )

test('agrees with a reference library on random rules', () =>
  fc.assert(
    fc.property(
      fc.oneof(rules, withPosition),
      fc.integer({ min: -100, max: 2000 }),
      (text, days) => {
        const from = start + days * 86_400_000
        const to = from + 250 * 86_400_000
        const options = rrule.RRule.parseString(text)
        const until = new Date(to)
        const reference = new rrule.RRule({ ...options, dtstart: new Date(start), until })
        const expected = reference
          .between(new Date(from), until, true)
          .map((date) => date.getTime())
        expect(occurrencesOf(text, from, to)).toEqual(expected)
      },
    ),
    { seed: 1, numRuns: 100 },
  ))
