import { TODAY, TOMORROW, WEEKDAY_NAMES } from '../datePatterns'
import { compileReadings, type Groups, readingsAt, wordPattern } from '../wordPattern'
import { CALENDAR_DATES } from './calendarDates'
import { type DateHabits, type NamedDays, UNKNOWN_DAY } from './dayReading'
import { DISTANCE, distanceOf, shiftBy } from './distances'
import { MONTH_DAYS } from './monthDays'
import { RELATIVE_DAYS } from './relativeDays'
import { REPEATED_DAYS } from './repeatedDays'

/** `days` is null if the words look like a date but mean something else. */
type FoundDays = { end: number; days: NamedDays | null; isUnknown?: boolean }

const DAYS = [...CALENDAR_DATES, ...MONTH_DAYS, ...RELATIVE_DAYS]
const IN_TEXTS = compileReadings(DAYS)
const IN_LINES = compileReadings([...REPEATED_DAYS, ...DAYS])

/**
 * The part before "Friday" in "2 days after Friday". In "away for 2 weeks from Friday", it only says how long, and in "3
 * times a week from Friday" and "10 minutes a day from Friday" how often.
 */
const DISTANCE_FROM = wordPattern(
  `(?<!\\b(?:every|once|twice|times|x|days|nights|hours) )(?!a day from )(?:in )?(?:the day|(?<!\\bfor (?!.{3,20} (?:before|from today)\\b))${DISTANCE}) (?<side>after|before|b4|from)(?= [a-z\\d])`,
)
/**
 * The part before "Friday" in "2 weeks on Friday", "a week Friday" and "fortnight on Friday". But people are "36 weeks on
 * Friday" when they are pregnant.
 */
const WEEKS_BEFORE_DAY = wordPattern(
  `(?<!\\b(?:for|every|each|next|this|last|\\d) )(?:in |(?!\\d\\d))(?:${DISTANCE}(?<=(?:week|wk|fortnight)s?)|(?<bare>fortnight|week(?= (?:on|${TODAY}|${TOMORROW})\\b)))(?: on)?(?= (?:${WEEKDAY_NAMES}|${TODAY}|${TOMORROW})\\b)`,
)

export function readDaysAt(
  text: string,
  start: number,
  today: string,
  habits: DateHabits,
): FoundDays | null {
  for (const pattern of [DISTANCE_FROM, WEEKS_BEFORE_DAY]) {
    pattern.lastIndex = start
    const away = pattern.exec(text)?.groups
    const target = away && readNamedDays(text, pattern.lastIndex + 1, today, habits)
    if (!target) continue
    // "Two weeks from Friday" is a day, "holiday 2 weeks from 1 August" begins on one.
    const hasNumber = /\d/.test(text.slice(pattern.lastIndex, target.end))
    if (/^from$/i.test(away.side ?? '') && hasNumber) continue
    const days = target.days && shiftedDay(target.days.first, away)
    return { end: target.end, days, isUnknown: !days }
  }
  return readNamedDays(text, start, today, habits)
}

/** Null for "2 hours before Friday". */
function shiftedDay(day: string, { bare, side = '', ...words }: Groups): NamedDays | null {
  const distance =
    bare || words.unit
      ? distanceOf(bare ? { amount: 'a', unit: bare } : words)
      : { unit: 'day' as const, count: 1 }
  if (!distance || distance.unit === 'minute') return null
  const first = shiftBy(day, distance, /^b/i.test(side) ? -1 : 1)
  return { first, last: first }
}

function readNamedDays(
  text: string,
  start: number,
  today: string,
  habits: DateHabits,
): FoundDays | null {
  const readings = habits.saysWhen ? IN_LINES : IN_TEXTS
  for (const { pattern, meaning } of readingsAt(readings, text, start)) {
    pattern.lastIndex = start
    const match = pattern.exec(text)
    const days = match ? meaning(match.groups ?? {}, today, habits) : undefined
    if (days === undefined) continue
    if (days === UNKNOWN_DAY) return { end: pattern.lastIndex, days: null, isUnknown: true }
    const named = typeof days === 'string' ? { first: days, last: days } : days
    return { end: pattern.lastIndex, days: named }
  }
  return null
}
