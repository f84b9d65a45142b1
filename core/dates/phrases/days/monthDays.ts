import { isDayKey, monthKeyOfDay, shiftDay, shiftMonth } from '../../dayKeys'
import { DATE_NAME, dateNamed, MONTH, monthNumberOf, WEEKDAY } from '../datePatterns'
import type { Groups } from '../wordPattern'
import type { DateHabits, DayReading, NamedDays } from './dayReading'
import { lastDayOfMonth } from './distances'
import { comingWeekday } from './weekdays'

const THE_MONTH = '(?:(?<which>the|every|each|this|next) )?month'
const OF_MONTH = `(?:${THE_MONTH}|${MONTH}(?:,? (?<year>20\\d\\d))?)`
const DATE = '(?<date>3[01]|[12]\\d|[1-9])(?:st|nd|rd|th)'
const DATE_WORD = `(?<!ty(?: |-))(?<date>${DATE_NAME})`
const ORDINAL = '(?<nth>first|second|third|fourth|[1-4](?:st|nd|rd|th)|last)'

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
    `(?:${WEEKDAY},? )?(?:the )?${DATE_WORD} of ${OF_MONTH}`,
    (words, today) => dateOfMonth({ ...words, date: String(dateNamed(words.date)) }, today),
  ],
  [
    `(?:the )?(?:end|last day) of ${OF_MONTH}|month end|eom`,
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
  const weeks = (/^\d/.test(nth) ? Number(nth[0]) : dateNamed(nth)) - 1
  return shiftDay(comingWeekday(weekday, `${month}-01`), 7 * weeks)
}

/** A month without a year is the next one with that name; the current month counts until it ends. */
export function monthOf({ which, month, year }: Groups, today: string): string {
  const thisMonth = monthKeyOfDay(today)
  if (!month) return /^next$/i.test(which ?? '') ? shiftMonth(thisMonth, 1) : thisMonth
  const number = String(monthNumberOf(month)).padStart(2, '0')
  const named = `${year ?? thisMonth.slice(0, 4)}-${number}`
  return year || named >= thisMonth ? named : shiftMonth(named, 12)
}
