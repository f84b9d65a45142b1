import { NUMBERS, UNTIL, WEEKDAY_NAMES, weekdayIndexOf } from '../dates/phrases/datePatterns'
import { blank } from '../dates/phrases/readableText'
import type { Groups } from '../dates/phrases/wordPattern'
import { at } from '../values/at'
import { firstDayOfRepeat, formatRecurrence, parseRecurrence, WEEKDAYS } from './taskRepeat'

export type RepeatPhrase = {
  rule: string
  start: number
  end: number
  /**
   * The text without the repeat, to look for a time and the first day in. "Every day" begins and ends with a weekday
   * instead, so that times next to it count, as in "Friday 19:30".
   */
  rest: string
  isYearly: boolean
}

const ANY_WEEKDAY = new RegExp(`\\b${WEEKDAY_NAMES}\\b`, 'gi')
const WEEKDAY_LIST = `${WEEKDAY_NAMES}(?:(?:[ ,&/]|and\\b)+${WEEKDAY_NAMES})*`
const PART_OF_DAY = '(?:morning|afternoon|evening|night)\\b'
// "Every Monday to Friday", "every second Friday of the month", "each week’s paper"
const OTHER_MEANING = `(?!['’]| ?(?:to|[-–—]) ?${WEEKDAY_NAMES}| of | in (?!the ))`
const EVERY = new RegExp(
  // "The 1st of every month", but not "the first Monday of every month".
  '(?:\\b(?:the )?(?<date>\\d\\d?)(?:st|nd|rd|th) (?:of )?(?=\\w+ (?:\\w+ )?month)|(?<!\\bof ))' +
    '\\b(?:every|each) ' +
    `(?:(?<other>other|second|2nd) |(?<count>\\d\\d?|${NUMBERS.join('|')}) )?` +
    `(?:(?<unit>day|weekday|week|month|year)s?|(?<days>${WEEKDAY_LIST})|(?=${PART_OF_DAY}))\\b` +
    `${OTHER_MEANING}(?<part> ?${PART_OF_DAY})?`,
  'i',
)
const PERIOD = '(?:week|month|year|spring|summer|autumn|fall|winter|term|holidays?)'
/** A task can't repeat until a certain day, or with exceptions. */
const HAS_LIMITS = new RegExp(
  `\\b(?:${UNTIL}|except|apart from|unless|(?:but|by|before) (?:not|${WEEKDAY_NAMES})|(?:this|next|in the) ${PERIOD}|` +
    'for (?:\\w+ ){1,2}(?:day|week|month|year)s?)\\b',
  'i',
)
const ANY_REPEAT = new RegExp(
  `\\b(?:every|each|daily|weekly|fortnightly|monthly|yearly|annually|weekdays|${WEEKDAY_NAMES}(?<=day)s)\\b`,
  'i',
)

/** Finds words such as "every Thursday" if a task can repeat exactly like that. */
export function readRepeatPhrase(text: string): RepeatPhrase | null {
  const match = EVERY.exec(text)
  if (!match || HAS_LIMITS.test(text)) return null
  const { part = '', ...words } = match.groups ?? {}
  const repeat = parseRecurrence(ruleOf(words))
  if (!repeat) return null
  const start = match.index
  const end = start + match[0].length
  // "Every Monday at 4 and Wednesday at 5" would need two tasks.
  const otherDays = weekdaysIn(text.slice(0, start) + text.slice(end))
  if (words.days && otherDays.some((day) => !repeat.byDay.includes(day))) return null
  // "Morning" stays, because it tells which "7" is meant in "every morning at 7".
  const replaced = match[0].slice(0, match[0].length - part.length).trimEnd()
  const namesDay = !/^(?:week|month|year)$/i.test(words.unit ?? '')
  const standIn = namesDay ? betweenWeekdays(replaced) : blank(replaced)
  const rest = text.slice(0, start) + standIn + text.slice(start + replaced.length)
  const isYearly = words.unit?.toLowerCase() === 'year'
  return { rule: formatRecurrence(repeat), start, end, rest, isYearly }
}

/** Only "every" and "each" in "every morning" are too short for two weekdays. */
function betweenWeekdays(words: string): string {
  return words.length < 6 ? 'Fri'.padStart(words.length, '|') : `Fri${blank(words.slice(6))}Fri`
}

/** The first day of a new repeat. "Every other Friday" begins on the next Friday. */
export function firstDayOfPhrase({ rule }: RepeatPhrase, from: string): string {
  const repeat = parseRecurrence(rule)
  return (repeat && firstDayOfRepeat(formatRecurrence({ ...repeat, interval: 1 }), from)) ?? from
}

/** Whether a text says in any way that something repeats. */
export function mentionsRepeat(text: string): boolean {
  return ANY_REPEAT.test(text)
}

/** Null for "every other weekday", which no rule can express. */
function ruleOf({ date, other, count = '1', unit = 'day', days }: Groups): string | null {
  const interval = other ? 2 : Number(count) || NUMBERS.indexOf(count.toLowerCase()) + 1
  if (days) return `FREQ=WEEKLY;INTERVAL=${interval};BYDAY=${weekdaysIn(days).join()}`
  const onDate = date ? `;BYMONTHDAY=${date}` : ''
  switch (unit.toLowerCase()) {
    case 'weekday':
      return interval === 1 ? 'FREQ=WEEKLY;BYDAY=MO,TU,WE,TH,FR' : null
    case 'week':
      return `FREQ=WEEKLY;INTERVAL=${interval}`
    case 'month':
      return `FREQ=MONTHLY;INTERVAL=${interval}${onDate}`
    case 'year':
      return `FREQ=MONTHLY;INTERVAL=${interval * 12}`
    default:
      return `FREQ=DAILY;INTERVAL=${interval}`
  }
}

function weekdaysIn(text: string) {
  const names = text.match(ANY_WEEKDAY) ?? []
  return names.map((name) => at(WEEKDAYS, weekdayIndexOf(name)))
}
