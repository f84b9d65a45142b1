import { UNTIL, WEEKDAY_NAMES, weekdayIndexOf } from '../dates/phrases/datePatterns'
import { blank } from '../dates/phrases/readableText'
import { at } from '../values/at'
import { firstDayOfRepeat, formatRecurrence, parseRecurrence, WEEKDAYS } from './taskRepeat'

export type RepeatPhrase = {
  rule: string
  start: number
  end: number
  /**
   * The text without the repeat, to look for a time and the first day in. Instead of "every day", it has a weekday, so
   * that times next to it count, as in "Friday 19:30".
   */
  rest: string
}

const WEEKDAY_LIST = `${WEEKDAY_NAMES}(?:(?:[ ,&/]|and\\b)+${WEEKDAY_NAMES})*`
const PART_OF_DAY = '(?:morning|afternoon|evening|night)\\b'
// "Every Monday to Friday", "every second Friday of the month", "each week’s paper"
const OTHER_MEANING = `(?!['’]| ?(?:to|[-–—]) ?${WEEKDAY_NAMES}| (?:of|in) )`
const EVERY = new RegExp(
  // "The 1st of every month", but not "the first Monday of every month".
  '(?:(?<=\\d(?:st|nd|rd|th) )of |(?<!\\bof ))\\b(?:every|each) ' +
    '(?:(?<other>other|second|2nd) |(?<count>\\d\\d?) )?' +
    `(?:(?<unit>day|weekday|week|month|year)s?|(?<days>${WEEKDAY_LIST})|(?=${PART_OF_DAY}))\\b` +
    `${OTHER_MEANING}(?<part> ?${PART_OF_DAY})?`,
  'i',
)
/** A task can't repeat until a certain day, or with exceptions. */
const HAS_LIMITS = new RegExp(
  `\\b(?:${UNTIL}|except|unless|(?:this|next) (?:week|month|year)|for (?:\\w+ ){1,2}(?:day|week|month|year)s?)\\b`,
  'i',
)
const ANY_REPEAT = new RegExp(
  `\\b(?:every|each|daily|weekly|monthly|yearly|annually|${WEEKDAY_NAMES}(?<=day)s)\\b`,
  'i',
)

/** Finds words such as "every Thursday" if a task can repeat exactly like that. */
export function readRepeatPhrase(text: string): RepeatPhrase | null {
  const match = EVERY.exec(text)
  if (!match || HAS_LIMITS.test(text)) return null
  const { other, count = 1, unit, days, part = '' } = match.groups ?? {}
  const repeat = parseRecurrence(ruleOf({ interval: other ? 2 : Number(count), unit, days }))
  if (!repeat) return null
  const start = match.index
  const end = start + match[0].length
  // "Morning" stays, because it tells which "7" is meant in "every morning at 7".
  const replaced = match[0].slice(0, match[0].length - part.length).trimEnd()
  const weekday = /^(?:week|month|year)$/i.test(unit ?? '') ? '' : 'Fri'
  const standIn = blank(replaced.slice(weekday.length)) + weekday
  const rest = text.slice(0, start) + standIn + text.slice(start + replaced.length)
  return { rule: formatRecurrence(repeat), start, end, rest }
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

type Repeat = { interval: number; unit: string | undefined; days: string | undefined }

function ruleOf({ interval, unit = 'day', days }: Repeat): string {
  if (days) {
    const names = days.match(new RegExp(WEEKDAY_NAMES, 'gi')) ?? []
    const codes = names.map((name) => at(WEEKDAYS, weekdayIndexOf(name)))
    return `FREQ=WEEKLY;INTERVAL=${interval};BYDAY=${codes.join()}`
  }
  switch (unit.toLowerCase()) {
    case 'weekday':
      return `FREQ=WEEKLY;INTERVAL=${interval};BYDAY=MO,TU,WE,TH,FR`
    case 'week':
      return `FREQ=WEEKLY;INTERVAL=${interval}`
    case 'month':
      return `FREQ=MONTHLY;INTERVAL=${interval}`
    case 'year':
      return `FREQ=MONTHLY;INTERVAL=${interval * 12}`
    default:
      return `FREQ=DAILY;INTERVAL=${interval}`
  }
}
