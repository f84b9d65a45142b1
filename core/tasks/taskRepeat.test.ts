import { expect, test } from 'vitest'
import {
  describeRecurrence,
  firstDayOfRepeat,
  formatRecurrence,
  nextOccurrence,
  parseRecurrence,
  recurrenceRuleSchema,
  repairRecurrence,
  seriesNextDay,
} from './taskRepeat'

test.each([
  ['freq=daily', 'FREQ=DAILY;INTERVAL=1'],
  [' Freq = Weekly ; byday = we , mo,WE ;; interval=007;', 'FREQ=WEEKLY;INTERVAL=7;BYDAY=MO,WE'],
  ['FREQ=MONTHLY;BYMONTHDAY=5', 'FREQ=MONTHLY;INTERVAL=1;BYMONTHDAY=5'],
  ['FREQ=DAILY;FROM=20260224;INTERVAL=10', 'FREQ=DAILY;INTERVAL=10;FROM=20260224'],
])('normalizes the rule %s', (text, canonical) => {
  const rule = parseRecurrence(text)
  expect(rule && formatRecurrence(rule)).toBe(canonical)
})

test.each([
  '',
  ' ; ',
  'INTERVAL=2',
  'FREQ=YEARLY',
  'FREQ=DAILY;FREQ=DAILY',
  'FREQ=DAILY;INTERVAL=0',
  'FREQ=DAILY;INTERVAL=100',
  'FREQ=DAILY;INTERVAL=+2',
  'FREQ=DAILY;INTERVAL=',
  'FREQ=DAILY;BYDAY=MO',
  'FREQ=WEEKLY;BYDAY=1MO',
  'FREQ=WEEKLY;BYDAY=MO,,TU',
  'FREQ=WEEKLY;BYMONTHDAY=3',
  'FREQ=MONTHLY;BYDAY=MO',
  'FREQ=MONTHLY;BYMONTHDAY=32',
  'FREQ=DAILY;COUNT=3',
  'FREQ=DAILY;INTERVAL=2;FROM=20260230',
  'FREQ=DAILY;=3',
  'FREQ=DAILY;WKST',
  `FREQ=DAILY${' '.repeat(55)}`,
])('"%s" isn’t a valid task repeat', (text) => {
  expect(parseRecurrence(text)).toBeNull()
  expect(recurrenceRuleSchema.safeParse(text).success).toBe(false)
})

test.each([
  ['FREQ=DAILY', 'every day'],
  ['FREQ=DAILY;INTERVAL=3', 'every 3 days'],
  ['FREQ=WEEKLY', 'every week'],
  ['FREQ=WEEKLY;INTERVAL=2', 'every 2 weeks'],
  ['FREQ=WEEKLY;BYDAY=FR,TH,WE,TU,MO', 'every weekday'],
  ['FREQ=WEEKLY;BYDAY=MO', 'every Monday'],
  ['FREQ=WEEKLY;BYDAY=MO,WE,FR', 'every Mon, Wed, Fri'],
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=MO', 'every 2 weeks on Mon'],
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=MO,TU,WE,TH,FR', 'every 2 weeks on Mon, Tue, Wed, Thu, Fri'],
  ['FREQ=MONTHLY', 'monthly'],
  ['FREQ=MONTHLY;INTERVAL=3', 'every 3 months'],
  ['FREQ=MONTHLY;INTERVAL=12;BYMONTHDAY=31', 'every year'],
  ['FREQ=MONTHLY;BYMONTHDAY=22', 'monthly on the 22nd'],
  ['FREQ=MONTHLY;BYMONTHDAY=13', 'monthly on the 13th'],
  ['FREQ=MONTHLY;INTERVAL=2;BYMONTHDAY=31', 'every 2 months on the 31st'],
])('describes %s as "%s"', (rule, words) => {
  expect(describeRecurrence(rule)).toBe(words)
})

test.each([
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=MO,WE', 'UTC', '2024-01-03', '2024-01-03', '2024-01-15T00:00'],
  ['FREQ=WEEKLY;INTERVAL=2', 'UTC', '2024-01-03', '2024-01-18', '2024-01-31T00:00'],
  ['FREQ=MONTHLY', 'UTC', '2024-01-31', '2024-02-01', '2024-02-29T00:00'],
  ['FREQ=MONTHLY', 'UTC', '2024-01-31', '2024-03-01', '2024-03-31T00:00'],
  ['FREQ=MONTHLY;BYMONTHDAY=31', 'UTC', '2024-01-15', '2024-02-01', '2024-02-29T00:00'],
  ['FREQ=DAILY', 'Europe/London', '2024-03-30T09:00', '2024-03-30T10:00', '2024-03-31T08:00'],
  ['FREQ=DAILY', 'America/New_York', '2024-03-09T02:30', '2024-03-09T03:00', '2024-03-10T07:30'],
  ['FREQ=DAILY', 'UTC', '2024-01-05', '1999-01-01', '2024-01-06T00:00'],
  ['FREQ=DAILY;INTERVAL=99', 'UTC', '1970-01-01', '2024-01-01', '2024-03-18T00:00'],
])(
  'for %s in %s, the first occurrence after both %s and %s is %s in UTC',
  (rule, zone, anchorIso, notBeforeIso, next) => {
    expect(nextOccurrence({ rule, zone, anchorIso, notBeforeIso })).toBe(`${next}:00.000Z`)
  },
)

test('returns null for an invalid rule, time zone or date', () => {
  const series = {
    rule: 'FREQ=DAILY',
    zone: 'UTC',
    anchorIso: '2024-01-01',
    notBeforeIso: '2024-01-01',
  }
  expect(nextOccurrence({ ...series, rule: 'FREQ=YEARLY' })).toBeNull()
  expect(nextOccurrence({ ...series, zone: 'nowhere' })).toBeNull()
  expect(nextOccurrence({ ...series, anchorIso: '' })).toBeNull()
  expect(nextOccurrence({ ...series, notBeforeIso: 'soon' })).toBeNull()
  expect(seriesNextDay('FREQ=DAILY', '2024-02-30', '2024-03-01')).toBeNull()
  expect(firstDayOfRepeat('FREQ=NEVER', '2024-01-20')).toBeNull()
  expect(describeRecurrence('FREQ=NEVER')).toBeNull()
})

test('counts the interval from the first day of the series', () => {
  expect(seriesNextDay('FREQ=DAILY;INTERVAL=3', '2024-01-01', '2024-01-05')).toBe('2024-01-07')
})

test.each([
  ['FREQ=DAILY;INTERVAL=4', '2024-01-01', '2024-01-01'],
  ['FREQ=WEEKLY;BYDAY=FR', '2024-01-01', '2024-01-05'],
  // Weeks are counted from the day before the start: here a Sunday, so the next week is skipped.
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=MO', '2024-01-01', '2024-01-08'],
  ['FREQ=WEEKLY;INTERVAL=2;BYDAY=MO', '2024-01-02', '2024-01-15'],
  ['FREQ=MONTHLY;BYMONTHDAY=10', '2024-01-10', '2024-01-10'],
  ['FREQ=MONTHLY;BYMONTHDAY=10', '2024-01-15', '2024-02-10'],
  ['FREQ=MONTHLY;INTERVAL=2;BYMONTHDAY=15', '2024-01-20', '2024-03-15'],
])('%s starting on %s first falls on %s', (rule, startDay, first) => {
  expect(firstDayOfRepeat(rule, startDay)).toBe(first)
})

test('normalizes the repeat rule of a record, or sets it to null if it is invalid', () => {
  const canonical = { id: 1, recurrence: 'FREQ=DAILY;INTERVAL=1' }
  expect(repairRecurrence(canonical)).toBe(canonical)
  expect(repairRecurrence({ id: 1, recurrence: 'freq=daily' })).toEqual(canonical)
  expect(repairRecurrence({ id: 1, recurrence: 'sometimes' })).toEqual({ id: 1, recurrence: null })
  expect(repairRecurrence({ id: 1 })).toEqual({ id: 1, recurrence: null })
  const list = [1]
  expect(repairRecurrence(list)).toBe(list)
})
