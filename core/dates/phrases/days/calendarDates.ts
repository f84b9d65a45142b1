import { isDayKey, monthKeyOfDay, shiftDay, shiftMonth, yearOfMonth } from '../../dayKeys'
import { MONTH, monthNumberOf, NOUN, UNTIL, UP_TO, WEEKDAY, WEEKDAY_NAMES } from '../datePatterns'
import type { Groups } from '../wordPattern'
import { type DateHabits, type DayReading, type NamedDays, UNKNOWN_DAY } from './dayReading'
import { isNear, nearestDay } from './nearestDay'
import { comingWeekday, isOnWeekday } from './weekdays'

const DATE = '(?<date>3[01]|[12]\\d|0?[1-9])'
const LAST_DATE = '(?<lastDate>3[01]|[12]\\d|0?[1-9])(?:st|nd|rd|th)?'
const ORDINAL = '(?:st|nd|rd|th)'
const YEAR = `(?:,? (?<year>(?:19|20|21)\\d\\d)(?!:\\d))?`
const NUMBER_YEAR = '(?<year>(?:20)?\\d\\d)'
const SHORT_YEAR = '(?<year>\\d\\d)?'
const MONTH_NUMBER = '(?<monthNumber>1[0-2]|0?[1-9])'
const SLASH = '(?<a>[0-3]?\\d)/(?<b>[0-3]?\\d)'
const TO = `(?: ?[-–—] ?| (?:${UP_TO}|(?<=\\bbetween (?:[a-z]{3,9} )?\\S{1,4} )and) )`
const AND = '(?: ?[,&+/] ?| and | n )'
const WITH_WEEKDAY = `(?:${WEEKDAY},? )?`
const WEEKDAY_AND_DATE = `${WEEKDAY},? (?:the )?${DATE}(?:${ORDINAL})?`
const LAST_WEEKDAY = `(?<lastWeekday>${WEEKDAY_NAMES})\\.?,? (?:the )?`

// In "Friday 3 o'clock" and "Friday 10 to 2" the numbers are times, not dates.
const NO_HOUR = `(?! ?(?:[ap]\\.?m\\b|o['’]?clock|uhr\\b|h\\b|(?:sec|min|hour|day|week|month|year)s\\b|(?:[-–—]|to|${UNTIL}|bis) ?(?:\\d|noon|midday|midnight)))`
const NO_NOUN = `(?! ${NOUN})`
const CLOCK_NEXT = ' (?:um )?\\d{1,2}(?::\\d\\d| ?(?:[ap]m|h|uhr)\\b)'
const TIME_BEFORE = '(?<=\\d(?:[:.]\\d\\d| ?[ap]m|[-–]\\d\\d?)\\b.{0,40} )'
/** A time after a date, but not "at 8 Main Street". */
const TIME_NEXT = `(?=${CLOCK_NEXT}| \\d{1,2}(?:\\.\\d\\d|[-–]\\d)| (?:at |@ ?)\\d{1,2}(?! (?!am\\b|pm\\b)${NOUN}))`
/**
 * Matches only after a word like "on" or "by", or before a time. Without either, "3/4" may be a fraction, and "3.4." a
 * number at the end of a sentence.
 */
const IN_DATE_CONTEXT = `(?:(?<=\\b(?:on|by|due|${UNTIL}|before|from) \\S{1,8})|(?= (?:(?:at|from) |@ ?)\\d|${CLOCK_NEXT}))`

const NUMBERED_PLACES =
  'floor|street|st|avenue|ave|row|page|hole|try|attempt|time|day|week|grade|form|hand'

/** After these words, numbers like 9/12 and 3.4 aren't dates: "Step 9/12", "Chapter 3.4". */
const NUMBERED = [
  'version|release|(?:update|upgrade)(?: \\w+)? to',
  'step|stage|phase|part|section|module|unit|chapter|volume|vol|episode|ep|season|level|round',
  'page|pages|pg|slide|sheet|figure|fig|item|task|question|exercise|problem|try|attempt|batch',
  'room|flat|apartment|apt|floor|gate|platform|track|seat|row|number|no|nr',
].join('|')

/** After these words, numbers like 16/9 aren't dates: "Ratio 16/9", "Card 11/29". */
const MEASURED =
  'ratio|aspect|format|scale|score|scored|uploaded|downloaded|rated|rating|grade|mark|got|won|lost|pressure|bp|vision|card|exp|expiry'

/** Holidays on a fixed date. "New Year" and "Christmas" aren't included, because they can mean several days. */
const HOLIDAYS: [words: string, month: number, date: string][] = [
  ["new years?(?:['’]s?)? eve|nye", 12, '31'],
  ["new years?(?:['’]s?)? day", 1, '1'],
  ['(?:christmas|xmas) eve', 12, '24'],
  ['(?:christmas|xmas) day', 12, '25'],
  ['boxing day', 12, '26'],
]

/**
 * Dates that contain the number of the day, and holidays. The first match counts, so longer patterns come before
 * shorter ones. The result null means that the words aren't a date, undefined that a shorter pattern may match.
 */
export const CALENDAR_DATES: DayReading[] = [
  // "Fri 12 to Sun 14 February", "Fri 12 - Sun 14"
  [
    `${WEEKDAY_AND_DATE}(?:${TO}|(?<and>${AND}))${LAST_WEEKDAY}${LAST_DATE}(?:(?: of)? ${MONTH}${YEAR}|${NO_HOUR})`,
    weekdayRange,
  ],
  // "Mon 4 and Thu 7 January" are two days in the same month.
  [
    `${WEEKDAY_AND_DATE}(?=${AND}${WEEKDAY_NAMES}\\.?,? \\d\\d?(?:${ORDINAL})?(?: of)? ${MONTH}${YEAR})`,
    knownMonth,
  ],
  [
    `${WITH_WEEKDAY}(?:the )?${DATE}(?:${ORDINAL})?${TO}(?:the )?${LAST_DATE}(?: of)? ${MONTH}${YEAR}`,
    knownMonth,
  ],
  [`${DATE}\\.${TO}${LAST_DATE}\\. ${MONTH}${YEAR}`, knownMonth],
  [`${WITH_WEEKDAY}${MONTH} ${DATE}(?:${ORDINAL})?${TO}${LAST_DATE}${NO_HOUR}${YEAR}`, knownMonth],
  [
    `(?:the )?\\d\\d?(?:${ORDINAL})? or (?:the )?\\d\\d?(?:${ORDINAL})?(?: of)? ${MONTH}`,
    () => UNKNOWN_DAY,
  ],
  // "25 & 26 June", "14, 15 and 16 July"
  [
    `${WITH_WEEKDAY}(?:the )?${DATE}(?:${ORDINAL})?(?<others>(?:(?:${AND}| )\\d\\d?(?:${ORDINAL})?){0,5})(?:${AND}(?:the )?| )${LAST_DATE}(?: of)? ${MONTH}${YEAR}`,
    (words, today, habits) => {
      const dates = [words.date, ...(words.others?.match(/\d+/g) ?? []), words.lastDate].map(Number)
      const isStretch = dates.every((date, n) => date === Number(words.date) + n)
      return habits.saysWhen && isStretch ? knownMonth(words, today, habits) : undefined
    },
  ],
  // "5th, 12th and 19th June"
  [
    `${DATE}${ORDINAL}(?=(?:(?:${AND}| )\\d\\d?${ORDINAL}){1,5}(?: of)? ${MONTH}${YEAR})`,
    knownMonth,
  ],
  // In "exam 2 May 6 8:00", the date is 6 May.
  [
    `${WITH_WEEKDAY}(?:the )?${DATE}(?:${ORDINAL}[.,]?)?(?: of)? ${MONTH}${YEAR}(?! \\d\\d?${CLOCK_NEXT})`,
    knownMonth,
  ],
  // "14. Jan", as in German
  [
    `${WITH_WEEKDAY}${DATE}\\. ${MONTH}${YEAR}`,
    (words, today, habits) => (habits.saysWhen ? knownMonth(words, today, habits) : undefined),
  ],
  [`${WITH_WEEKDAY}${MONTH} (?:the )?${DATE}(?:${ORDINAL}|${NO_HOUR})${YEAR}`, knownMonth],
  [`${DATE}(?<mark>[-/])${MONTH}(?:\\k<mark>${NUMBER_YEAR})?`, knownMonth],
  ['(?<year>20\\d\\d)(?<mark>[-/])(?<monthNumber>\\d\\d)\\k<mark>(?<date>\\d\\d)', knownMonth],
  [`${WITH_WEEKDAY}${DATE}\\.${MONTH_NUMBER}\\.(?<year>20\\d\\d)`, knownMonth],
  [
    `${DATE}\\.${MONTH_NUMBER}\\.(?:(?:20)?\\d\\d)?${TO}(?<lastDate>[0-3]?\\d)\\.(?<lastMonth>[01]?\\d)\\.${NUMBER_YEAR}?`,
    dottedRange,
  ],
  [`${DATE}\\.${TO}${LAST_DATE}\\.${MONTH_NUMBER}\\.${NUMBER_YEAR}?`, knownMonth],
  // Needs two digits in each part, because "1.7.17" is more likely a version number.
  ['(?<date>[0-3]\\d)\\.(?<monthNumber>[01]\\d)\\.(?<year>\\d\\d)', knownMonth],
  // "Final round 8/5 10am" isn't today at ten.
  [
    `(?<=\\b(?:${NUMBERED})\\.?:? )\\d\\d?(?:(?<slash>/)|\\.)\\d\\d?(?:\\.\\d+)?`,
    ({ slash }, _, { saysWhen }) => (slash && saysWhen ? UNKNOWN_DAY : null),
  ],
  [`${WEEKDAY},? ${DATE}\\.${MONTH_NUMBER}\\.${SHORT_YEAR}`, knownMonth],
  [`${DATE}\\.${MONTH_NUMBER}\\.${SHORT_YEAR}${IN_DATE_CONTEXT}`, dottedDate],
  // "11.1. 9.20" is a day and a time in a plan. In a note, it may be a day and an amount.
  [
    `${DATE}\\.${MONTH_NUMBER}\\.(?= \\d\\d?\\.[0-5][05](?![\\d.]))`,
    (words, today, habits) => (habits.isPlan ? knownMonth(words, today, habits) : undefined),
  ],
  [
    `${DATE}\\.${MONTH_NUMBER}\\.${SHORT_YEAR}`,
    (words, today, habits) => {
      const days = habits.saysWhen ? dottedDate(words, today, habits) : undefined
      return days && { ...days, isWeak: true }
    },
  ],
  // "11.10" only counts as a date after "on" or before a time. "until 11.10" may be a time.
  [
    `${DATE}\\.${MONTH_NUMBER}(?:(?<=\\bon \\S{1,5})|(?= (?:at |@ ?)\\d|${CLOCK_NEXT}))`,
    knownMonth,
  ],
  ...HOLIDAYS.map(
    ([words, monthNumber, date]): DayReading => [
      words,
      (_, today, habits) => dayOf({ month: monthNumber, date }, today, habits),
    ],
  ),

  [`(?<=\\b(?:${MEASURED})\\.?:? )${SLASH}`, () => null],
  // "Photos uploaded (9/12)" is a progress count.
  [
    `(?<=\\()${SLASH}(?=\\))`,
    (words, today, habits) => (isInOrder(words) ? null : slashDate(words, today, habits)),
  ],
  [
    `${SLASH}(?:/${NUMBER_YEAR})?${TO}(?<lastA>[0-3]?\\d)/(?<lastB>[0-3]?\\d)(?:/(?<lastYear>(?:20)?\\d\\d))?${NO_NOUN}`,
    slashRange,
  ],
  [`${WITH_WEEKDAY}${SLASH}/${NUMBER_YEAR}`, slashDate],
  [`(?<a>[0-3]?\\d)-(?<b>[0-3]?\\d)-(?<year>20\\d\\d)`, slashDate],
  // "Thursday 2/7 dentist" and "2/7 (Thu) dentist" are dates if that day is a Thursday.
  [`${WEEKDAY} ${SLASH}`, (words, today, habits) => slashDate(words, today, habits) ?? undefined],
  [
    `${SLASH}(?= \\(?${WEEKDAY}\\b)`,
    (words, today, habits) => slashDate(words, today, habits) ?? undefined,
  ],
  [`${WEEKDAY} ${SLASH}${NO_NOUN}`, () => null],
  [`${SLASH}${IN_DATE_CONTEXT}`, slashDate],
  [
    `${SLASH}${NO_NOUN}`,
    (words, today, habits) =>
      !habits.saysWhen && looksLikeFraction(words) ? null : slashDate(words, today, habits),
  ],

  // "24-06" has no year. "10-12" could be hours.
  [
    '(?<date>3[01]|2\\d|1[3-9])-(?<monthNumber>0\\d|1[0-2])',
    (words, today, habits) => (habits.saysWhen ? knownMonth(words, today, habits) : undefined),
  ],
  // "22/6 physics"
  [
    SLASH,
    (words, today, habits) => {
      if (!habits.saysWhen) return
      return looksLikeFraction(words) ? UNKNOWN_DAY : slashDate(words, today, habits)
    },
  ],

  [`${WEEKDAY},? (?:the )?${DATE}${ORDINAL}`, nearestDate],
  [`${WEEKDAY} ${DATE}${NO_HOUR}${TIME_NEXT}`, dateWithTime],
  [`${TIME_BEFORE}${WEEKDAY} ${DATE}${NO_HOUR}`, dateWithTime],
  [`${WEEKDAY} ${DATE}${NO_HOUR}`, soonDate],
  [`${WEEKDAY} (?<date>3[01]|2\\d|1[3-9])${NO_HOUR}${NO_NOUN}`, nearestDate],
  [`the ${DATE}${ORDINAL}${NO_NOUN}`, nearestDate],
  // "On the 8th dentist at 4", but not "meeting on the 8th floor at 4"
  [
    `(?<=\\b(?:on|by) )the ${DATE}${ORDINAL}(?! (?:${NUMBERED_PLACES})\\b)`,
    (words, today, habits) => (habits.saysWhen ? nearestDate(words, today, habits) : undefined),
  ],
  // "Sam's 30th" is a birthday.
  ["(?<=['’]s )\\d\\d?(?:st|nd|rd|th)", () => null],
  [`${DATE}${ORDINAL}(?! (?:${NUMBERED_PLACES})\\b)${IN_DATE_CONTEXT}`, nearestDate],
  // "Exam 24th"
  [
    `${DATE}${ORDINAL}(?! (?!am\\b|pm\\b)${NOUN})`,
    (words, today, habits) => (habits.saysWhen ? nearestDate(words, today, habits) : undefined),
  ],
]

function knownMonth(words: Groups, today: string, habits: DateHabits): NamedDays | null {
  const { month, monthNumber, date, lastDate = date, year } = words
  const number = month ? monthNumberOf(month) : monthNumber
  // On 25 December, "24-27 Dec" has begun. The next 24 December is a year away, so look for the next 27 December.
  const known = habits.isPast ? date : lastDate
  const weekday = words.lastDate ? undefined : words.weekday
  const day = dayOf({ weekday, month: number, date: known, year }, today, habits)
  if (day === null) return null
  const [first, last] = [date, lastDate].map((one) => `${monthKeyOfDay(day)}-${twoDigits(one)}`)
  return isDayKey(first) && isDayKey(last) && first <= last ? { first, last } : null
}

/** Without a month, both numbers must fit their weekdays. Otherwise they may be times: "Fri 6 to Sun 2". */
function weekdayRange(words: Groups, today: string, habits: DateHabits): NamedDays | undefined {
  const { weekday, date, lastWeekday, lastDate, month, year } = words
  const last = month
    ? dayOf(
        { weekday: lastWeekday, month: monthNumberOf(month), date: lastDate, year },
        today,
        habits,
      )
    : nearestDate({ weekday: lastWeekday, date: lastDate }, today, habits)
  if (last === null) return
  const lastMonth = monthKeyOfDay(last)
  const firstMonth = Number(date) < Number(lastDate) ? lastMonth : shiftMonth(lastMonth, -1)
  const first = `${firstMonth}-${twoDigits(date)}`
  if (!isDayKey(first) || (!month && !isOnWeekday(first, weekday ?? ''))) return
  return words.and && shiftDay(first, 1) !== last ? undefined : { first, last }
}

/**
 * Uses the person's usual order of day and month, unless only the other order gives a valid date or matches the
 * weekday.
 */
function slashDate(words: Groups, today: string, habits: DateHabits): string | null {
  const { weekday, a = '', b, year } = words
  // "Card expires 09/28" is a month and a year for somebody who writes the day first.
  const mayBeYear = a.length === 2 && Number(b) >= yearOfMonth(today) % 100
  if (habits.dayFirst && mayBeYear && !weekday && !year) return null
  const days = inBothOrders({ a, b, year }, habits).map((written) => dayOf(written, today, habits))
  return days.find((day) => day && (!weekday || isOnWeekday(day, weekday))) ?? null
}

/** "5/1" with the person's usual order of day and month first. */
function inBothOrders(
  { a, b, year }: Groups,
  { dayFirst }: DateHabits,
): [WrittenDate, WrittenDate] {
  const monthFirst = { month: a, date: b, year }
  const dateFirst = { month: b, date: a, year }
  return dayFirst ? [dateFirst, monthFirst] : [monthFirst, dateFirst]
}

/** Both ends use the same order of day and month: "24/12 to 2/1". */
function slashRange(words: Groups, today: string, habits: DateHabits): NamedDays | null {
  const { a, b, lastA, lastB, year, lastYear } = words
  const isFraction = looksLikeFraction({ a, b }) && looksLikeFraction({ a: lastA, b: lastB })
  if (isFraction && !habits.saysWhen && !lastYear) return null
  const first = inBothOrders({ a, b, year }, habits)
  const last = inBothOrders({ a: lastA, b: lastB, year: lastYear }, habits)
  return between(first[0], last[0], today, habits) ?? between(first[1], last[1], today, habits)
}

/** "Server 2.1.20" is a version number, because that year is over. */
function dottedDate(words: Groups, today: string, habits: DateHabits): NamedDays | null {
  const isOver = Number(words.year) < yearOfMonth(today) % 100
  return isOver && !habits.isPast ? null : knownMonth(words, today, habits)
}

function dottedRange(words: Groups, today: string, habits: DateHabits): NamedDays | null {
  const { monthNumber: month, date, lastMonth, lastDate, year } = words
  return between({ month, date }, { month: lastMonth, date: lastDate, year }, today, habits)
}

/** If the first day is written without a year, it may be in the year before the last day: "28.12. - 3.1.2027". */
function between(
  from: WrittenDate,
  to: WrittenDate,
  today: string,
  habits: DateHabits,
): NamedDays | null {
  const last = dayOf(to, today, habits)
  if (last === null) return null
  const lastYear = yearOfMonth(last)
  const years = from.year ? [from.year] : [lastYear, lastYear - 1].map(String)
  const first = years
    .map((year) => dayOf({ ...from, year }, today, habits))
    .find((day) => day !== null && day <= last)
  return first ? { first, last } : null
}

/** Whether "a/b" is more likely a fraction or two versions ("3/4", "iOS 10/11") than a date ("7/3", "6/20"). */
function looksLikeFraction({ a, b }: Groups): boolean {
  return isInOrder({ a, b }) && (/^(?:[2-68]|10)$/.test(b ?? '') || Number(b) === Number(a) + 1)
}

function isInOrder({ a, b }: Groups): boolean {
  return Number(a) <= Number(b)
}

type WrittenDate = { weekday?: string; month?: string | number; date?: string; year?: string }

function dayOf(
  { weekday, month, date, year }: WrittenDate,
  today: string,
  habits: DateHabits,
): string | null {
  const monthDay = `${twoDigits(month)}-${twoDigits(date)}`
  if (year) return validDay(`${year.padStart(4, '20')}-${monthDay}`)
  // Ten years, because the next 29 February can be eight years away.
  const years = Array.from({ length: 10 }, (_, n) => yearOfMonth(today) - 1 + n)
  const days = years.map((year) => `${year}-${monthDay}`).filter(isDayKey)
  const day = nearestDay(days, today, habits)
  if (!weekday || day === null || isNear(day, today) || isOnWeekday(day, weekday)) return day
  // "Sunday 5 August", written in September, is over. Next year, the 5th is a Monday. In a plan, a weekday that was right
  // many months ago is more likely a mistake.
  const last = days.findLast((one) => one < today) ?? day
  const isOver = isOnWeekday(last, weekday) && (!habits.isPlan || isNear(last, today))
  return isOver ? last : day
}

/** A date without its month: "the 5th", "Sat 27". */
function nearestDate({ weekday, date }: Groups, today: string, habits: DateHabits): string | null {
  const days = [-2, -1, 0, 1, 2]
    .map((months) => `${shiftMonth(monthKeyOfDay(today), months)}-${twoDigits(date)}`)
    .filter((day) => isDayKey(day) && isNear(day, today) && (!weekday || isOnWeekday(day, weekday)))
  return nearestDay(days, today, habits)
}

/** "Dentist Tue 12 2pm", typed on the 4th: 12 isn't the time, because there is another one. */
function dateWithTime(words: Groups, today: string, habits: DateHabits): string | undefined {
  return soonDate(words, today, { ...habits, saysWhen: false })
}

/**
 * Accepts a number after a weekday only if that date is within the next month: "Sat 27", as the app itself writes it.
 * Otherwise the number may be a time ("Friday 12") or an amount ("Friday 12 roses").
 */
function soonDate(words: Groups, today: string, habits: DateHabits): string | undefined {
  const day = nearestDate(words, today, habits)
  // In "haircut Sat 11", typed nine days before, 11 is the time.
  const isTime =
    habits.saysWhen && Number(words.date) <= 12 && day !== comingWeekday(words.weekday, today)
  if (isTime) return
  return day !== null && day >= today && day <= shiftDay(today, 31) ? day : undefined
}

function validDay(day: string): string | null {
  return isDayKey(day) ? day : null
}

function twoDigits(number: string | number = ''): string {
  return String(number).padStart(2, '0')
}
