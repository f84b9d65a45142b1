import { monthKeyOfDay, shiftDay, shiftMonth, yearOfMonth } from '../../dayKeys'
import { isDayKey } from '../../zones'
import { MONTH, monthNumberOf, NOUN, WEEKDAY } from '../datePatterns'
import type { Groups } from '../wordPattern'
import type { DayReading, NamedDays } from './dayReading'
import { isNear, nearestDay } from './nearestDay'
import { isOnWeekday } from './weekdays'

const DATE = '(?<date>3[01]|[12]\\d|0?[1-9])'
const LAST_DATE = '(?<lastDate>3[01]|[12]\\d|0?[1-9])(?:st|nd|rd|th)?'
const ORDINAL = '(?:st|nd|rd|th)'
const YEAR = `(?:,? (?<year>(?:19|20|21)\\d\\d)(?!:\\d))?`
const NUMBER_YEAR = '(?<year>(?:20)?\\d\\d)'
const MONTH_NUMBER = '(?<monthNumber>1[0-2]|0?[1-9])'
const SLASH = '(?<a>[0-3]?\\d)/(?<b>[0-3]?\\d)'
const TO = '(?: ?[-–—] ?| (?:to|until|till) )'
const WITH_WEEKDAY = `(?:${WEEKDAY},? )?`

// "Friday 3 o'clock" and "Friday 10 to 2" are hours.
const NO_HOUR =
  "(?! ?(?:[ap]\\.?m\\b|o['’]?clock|(?:sec|min|hour|day|week|month|year)s\\b|(?:[-–—]|to|until|till) ?(?:\\d|noon|midday|midnight)))"
const NO_NOUN = `(?! ${NOUN})`
// By themselves "3/4" may be a share, and "3.4." the end of a sentence.
const SAYS_WHEN =
  '(?:(?<=\\b(?:on|by|due|until|till|before|from) \\S{1,6})|(?= (?:(?:at|from) |@ ?)\\d| \\d{1,2}(?::\\d\\d| ?[ap]m\\b)))'

/** These number or measure something: "Step 9/12", "Room 5/12", "Ratio 16/9", "Card 11/29". */
const NUMBERED = [
  'step|stage|phase|part|section|module|unit|chapter|volume|vol|episode|ep|season|level|round',
  'page|pages|pg|slide|sheet|figure|fig|item|task|question|exercise|problem|try|attempt|batch',
  'room|flat|apartment|apt|floor|gate|platform|track|seat|row|number|no|nr',
  'ratio|aspect|format|scale|score|scored|uploaded|downloaded|rated|rating|grade|mark|got|won|lost|pressure|bp|vision|card|exp|expiry',
].join('|')

/** Dates with the number of their day. A longer reading stands before what it begins with. */
export const CALENDAR_DATES: DayReading[] = [
  [`${WITH_WEEKDAY}${DATE}(?:${ORDINAL})?${TO}${LAST_DATE}(?: of)? ${MONTH}${YEAR}`, namedMonth],
  [`${WITH_WEEKDAY}${MONTH} ${DATE}(?:${ORDINAL})?${TO}${LAST_DATE}${NO_HOUR}${YEAR}`, namedMonth],
  [`${WITH_WEEKDAY}(?:the )?${DATE}(?:${ORDINAL})?(?: of)? ${MONTH}${YEAR}`, namedMonth],
  [`${WITH_WEEKDAY}${MONTH} (?:the )?${DATE}(?:${ORDINAL}|${NO_HOUR})${YEAR}`, namedMonth],
  [`${DATE}(?<mark>[-/])${MONTH}(?:\\k<mark>${NUMBER_YEAR})?`, namedMonth],
  ['(?<year>20\\d\\d)(?<mark>[-/])(?<monthNumber>\\d\\d)\\k<mark>(?<date>\\d\\d)', namedMonth],
  [`${WITH_WEEKDAY}${DATE}\\.${MONTH_NUMBER}\\.(?<year>20\\d\\d)`, namedMonth],
  [
    `${DATE}\\.${MONTH_NUMBER}\\.${TO}(?<lastDate>[0-3]?\\d)\\.(?<lastMonth>[01]?\\d)\\.(?<year>20\\d\\d)?`,
    dottedRange,
  ],
  // "1.7.17" is a version.
  ['(?<date>[0-3]\\d)\\.(?<monthNumber>[01]\\d)\\.(?<year>\\d\\d)', namedMonth],
  [`${WEEKDAY},? ${DATE}\\.${MONTH_NUMBER}\\.`, namedMonth],
  [`${DATE}\\.${MONTH_NUMBER}\\.${SAYS_WHEN}`, namedMonth],

  [`(?<=\\b(?:${NUMBERED})\\.?:? )${SLASH}`, () => null],
  // "Photos uploaded (9/12)" tells how far something is.
  [
    `(?<=\\()${SLASH}(?=\\))`,
    (words, today) => (isInOrder(words) ? null : slashDate(words, today)),
  ],
  [`${SLASH}${TO}(?<lastA>[0-3]?\\d)/(?<lastB>[0-3]?\\d)${NO_NOUN}`, slashRange],
  [`${WITH_WEEKDAY}${SLASH}/${NUMBER_YEAR}`, slashDate],
  [`(?<a>[0-3]?\\d)-(?<b>[0-3]?\\d)-(?<year>20\\d\\d)`, slashDate],
  [`${WEEKDAY} ${SLASH}${NO_NOUN}`, slashDate],
  [`${SLASH}${SAYS_WHEN}`, slashDate],
  [`${SLASH}${NO_NOUN}`, (words, today) => (isShare(words) ? null : slashDate(words, today))],

  [`${WEEKDAY},? (?:the )?${DATE}${ORDINAL}`, nearestDate],
  [`${WEEKDAY} ${DATE}${NO_HOUR}`, soonDate],
  [`${WEEKDAY} (?<date>3[01]|2\\d|1[3-9])${NO_HOUR}${NO_NOUN}`, nearestDate],
  [`the ${DATE}${ORDINAL}${NO_NOUN}`, nearestDate],
  [`${DATE}${ORDINAL}${SAYS_WHEN}`, nearestDate],
]

function namedMonth(words: Groups, today: string): NamedDays | null {
  const { month, monthNumber, date, lastDate = date, year } = words
  const first = dayOf({ month: month ? monthNumberOf(month) : monthNumber, date, year }, today)
  if (first === null) return null
  const last = `${monthKeyOfDay(first)}-${twoDigits(lastDate)}`
  return isDayKey(last) && last >= first ? { first, last } : null
}

/** The month comes first, unless only the other order gives a date, or that of the weekday. */
function slashDate({ weekday, a, b, year }: Groups, today: string): string | null {
  const days = [
    dayOf({ month: a, date: b, year }, today),
    dayOf({ month: b, date: a, year }, today),
  ]
  return days.find((day) => day && (!weekday || isOnWeekday(day, weekday))) ?? null
}

/** Both ends write their day and month in the same order: "24/12 to 2/1". */
function slashRange({ a, b, lastA, lastB }: Groups, today: string): NamedDays | null {
  if (isShare({ a, b }) && isShare({ a: lastA, b: lastB })) return null
  return Number(a) > 12 || Number(lastA) > 12
    ? between({ month: b, date: a }, { month: lastB, date: lastA }, today)
    : between({ month: a, date: b }, { month: lastA, date: lastB }, today)
}

function dottedRange(words: Groups, today: string): NamedDays | null {
  const { monthNumber: month, date, lastMonth, lastDate, year } = words
  return between({ month, date, year }, { month: lastMonth, date: lastDate, year }, today)
}

function between(from: WrittenDate, to: WrittenDate, today: string): NamedDays | null {
  const first = dayOf(from, today)
  const last = dayOf(to, today)
  return first !== null && last !== null && last >= first ? { first, last } : null
}

/** "3/4" and "iOS 10/11", but not "7/3" or "6/20". */
function isShare({ a, b }: Groups): boolean {
  return isInOrder({ a, b }) && (/^(?:[2-68]|10)$/.test(b ?? '') || Number(b) === Number(a) + 1)
}

function isInOrder({ a, b }: Groups): boolean {
  return Number(a) <= Number(b)
}

type WrittenDate = { month?: string | number; date?: string; year?: string }

function dayOf({ month, date, year }: WrittenDate, today: string): string | null {
  const monthDay = `${twoDigits(month)}-${twoDigits(date)}`
  if (year) return existing(`${year.padStart(4, '20')}-${monthDay}`)
  // The next 29 February may be eight years away.
  const years = Array.from({ length: 10 }, (_, n) => yearOfMonth(today) - 1 + n)
  return nearestDay(years.map((year) => `${year}-${monthDay}`).filter(isDayKey), today)
}

/** A date without its month: "the 5th", "Sat 27". */
function nearestDate({ weekday, date }: Groups, today: string): string | null {
  const days = [-2, -1, 0, 1, 2]
    .map((months) => `${shiftMonth(monthKeyOfDay(today), months)}-${twoDigits(date)}`)
    .filter((day) => isDayKey(day) && isNear(day, today) && (!weekday || isOnWeekday(day, weekday)))
  return nearestDay(days, today)
}

/** The app itself writes "Sat 27". "Friday 12" may be an hour, and "Friday 12 roses" neither. */
function soonDate(words: Groups, today: string): string | undefined {
  const day = nearestDate(words, today)
  return day !== null && day >= today && day <= shiftDay(today, 31) ? day : undefined
}

function existing(day: string): string | null {
  return isDayKey(day) ? day : null
}

function twoDigits(number: string | number = ''): string {
  return String(number).padStart(2, '0')
}
