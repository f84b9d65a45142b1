import { monthKeyOfDay, shiftDay, shiftMonth } from '../../dayKeys'
import { isDayKey } from '../../zones'
import { MONTH, monthNumberOf, WEEKDAY } from '../datePatterns'
import type { Groups } from '../wordPattern'
import type { DateHabits, DayReading, NamedDays } from './dayReading'
import { lastDayOfMonth } from './distances'
import { comingWeekday } from './weekdays'

const THE_MONTH = '(?:(?<which>the|every|each|this|next) )?month'
const OF_MONTH = `(?:${THE_MONTH}|${MONTH}(?:,? (?<year>20\\d\\d))?)`
const DATE = '(?<date>3[01]|[12]\\d|[1-9])(?:st|nd|rd|th)'
const DATE_WORDS =
  `first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth
  fifteenth sixteenth seventeenth eighteenth nineteenth twentieth twenty-first twenty-second twenty-third
  twenty-fourth twenty-fifth twenty-sixth twenty-seventh twenty-eighth twenty-ninth thirtieth thirty-first`.split(
    /\s+/,
  )
const DATE_WORD = `(?<!ty(?: |-))(?<date>${DATE_WORDS.join('|').replaceAll('-', '(?: |-)')})`
const ORDINAL = `(?<nth>${DATE_WORDS.slice(0, 4).join('|')}|[1-4](?:st|nd|rd|th)|last)`

/** Days named by their position in a month, such as "end of March". */
export const MONTH_DAYS: DayReading[] = [
  [
    `(?:the )?${ORDINAL} ${WEEKDAY} (?:of|in) ${OF_MONTH}`,
    (words, today) => dayOfMonth(words, today, (month) => weekdayIn(month, words)),
  ],
  [`(?:the )?${DATE} (?:of )?${THE_MONTH}`, dateOfMonth],
  [`(?<which>next|this) month (?:on )?the ${DATE}`, dateOfMonth],
  [
    `(?:the )?(?:start|beginning) of ${OF_MONTH}`,
    (words, today) => dayOfMonth(words, today, (month) => `${month}-01`),
  ],
  // Speech recognition often writes dates in words: "the third of March".
  [
    `(?:the )?${DATE_WORD} of ${OF_MONTH}`,
    (words, today) => {
      const date = DATE_WORDS.indexOf(words.date?.toLowerCase().replace(/\s+/, '-') ?? '') + 1
      return dateOfMonth({ ...words, date: String(date) }, today)
    },
  ],
  [
    `(?:the )?(?:end|last day) of ${OF_MONTH}|eom`,
    (words, today) => dayOfMonth(words, today, lastDayOfMonth),
  ],
  [`(?<=\\b(?:from|in|since) )${MONTH}(?:,? (?<year>20\\d\\d))?`, wholeMonth],
]

/** In a question about the past, "in December" means the whole month. In a note, it is too vague to be a date. */
function wholeMonth(words: Groups, today: string, { isPast }: DateHabits): NamedDays | undefined {
  if (!isPast) return
  const month = monthOf(words, shiftMonth(monthKeyOfDay(today), -11))
  return { first: `${month}-01`, last: lastDayOfMonth(month) }
}

function dateOfMonth(words: Groups, today: string): string | null {
  return dayOfMonth(words, today, (month) => `${month}-${words.date?.padStart(2, '0')}`)
}

/** "The 15th of the month" is in the current month, or in the next one if that day has passed. */
function dayOfMonth(words: Groups, today: string, dayIn: (month: string) => string): string | null {
  const month = monthOf(words, today)
  const isOver = !words.month && !/^(?:this|next)$/i.test(words.which ?? '') && dayIn(month) < today
  const day = dayIn(isOver ? shiftMonth(month, 1) : month)
  return isDayKey(day) ? day : null
}

function weekdayIn(month: string, { weekday, nth = '' }: Groups): string {
  if (/^last$/i.test(nth)) return comingWeekday(weekday, shiftDay(lastDayOfMonth(month), -6))
  const weeks = /^\d/.test(nth) ? Number(nth[0]) - 1 : DATE_WORDS.indexOf(nth.toLowerCase())
  return shiftDay(comingWeekday(weekday, `${month}-01`), 7 * weeks)
}

/** A month without a year is the next one with that name; the current month counts until it ends. */
function monthOf({ which, month, year }: Groups, today: string): string {
  const thisMonth = monthKeyOfDay(today)
  if (!month) return /^next$/i.test(which ?? '') ? shiftMonth(thisMonth, 1) : thisMonth
  const number = String(monthNumberOf(month)).padStart(2, '0')
  const named = `${year ?? thisMonth.slice(0, 4)}-${number}`
  return year || named >= thisMonth ? named : shiftMonth(named, 12)
}
