import { WEEKDAY_NAMES } from '../datePatterns'
import { compileReadings, readingsAt, wordPattern } from '../wordPattern'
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
 * The part before "Friday" in phrases such as "2 days after Friday" and "2 weeks on Friday". In "away for 2 weeks from
 * Friday", it only says how long.
 */
const DISTANCE_FROM = wordPattern(
  `(?<!\\bevery )(?:in )?(?:the day|(?<!\\bfor (?!.{3,20} (?:before|from today)\\b))${DISTANCE}) (?<side>(?:after|before|b4|from)(?= [a-z\\d])|(?<=weeks? )on(?= ${WEEKDAY_NAMES}))`,
)

export function readDaysAt(
  text: string,
  start: number,
  today: string,
  habits: DateHabits,
): FoundDays | null {
  DISTANCE_FROM.lastIndex = start
  const away = DISTANCE_FROM.exec(text)?.groups
  const target = away && readNamedDays(text, DISTANCE_FROM.lastIndex + 1, today, habits)
  if (!target) return readNamedDays(text, start, today, habits)
  const distance = away.unit ? distanceOf(away) : { unit: 'day' as const, count: 1 }
  if (!target.days || !distance || distance.unit === 'minute') return { ...target, days: null }
  const sign = /^b/i.test(away.side ?? '') ? -1 : 1
  const day = shiftBy(target.days.first, distance, sign)
  return { ...target, days: { first: day, last: day } }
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
