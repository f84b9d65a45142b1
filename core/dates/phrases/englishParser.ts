import type { ParsedComponents } from 'chrono-node'
// Slow to load. What runs when the app starts must reach this file through `import()`.
import { type Chrono, casual, ParsingComponents } from 'chrono-node/en'
import { addDays, weekdayColumn } from '../dayKeys'

type Parser = Chrono['parsers'][number]
type Refiner = Chrono['refiners'][number]

export const MONTH =
  '(?:jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?)'
const WEEKDAYS = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday']
const WEEKDAY_AND_DATE = new RegExp(
  `\\b(mon|tue|wed|thu|fri|sat|sun)(?:day|s|sday|nesday|rs|rsday|urday)?,?\\s+(?:the\\s+)?(\\d{1,2})(?:st|nd|rd|th)\\b(?!\\s+(?:of\\s+)?${MONTH}\\b)`,
  'i',
)
const DAY_PARTS = ['day', 'month', 'year', 'weekday'] as const

/** The parser itself knows it only with its article. */
const dayAfterTomorrow: Parser = {
  pattern: () => /\b(?:the\s+)?day\s+after\s+tomorrow\b/i,
  extract: ({ reference }) => ParsingComponents.createRelativeFromReference(reference, { day: 2 }),
}

/** The parser itself knows only "Monday next week". */
const nextWeekMonday: Parser = {
  pattern: () => new RegExp(`\\bnext\\s+week\\s+(?:on\\s+)?(${WEEKDAYS.join('|')})\\b`, 'i'),
  extract: ({ reference }, [, weekday = '']) => {
    const today = weekdayColumn(reference.getDateWithAdjustedTimezone())
    const day = 7 - today + WEEKDAYS.indexOf(weekday.toLowerCase())
    return ParsingComponents.createRelativeFromReference(reference, { day })
  },
}

/** The parser itself takes "Sat 11th" for the nearest Saturday. */
const saturdayThe11th: Parser = {
  pattern: () => WEEKDAY_AND_DATE,
  extract: ({ reference }, [, weekday = '', date = '']) => {
    const today = reference.getDateWithAdjustedTimezone()
    for (let days = 0; days < 366; days += 1) {
      const day = addDays(today, days)
      const isMeant =
        day.getDate() === Number(date) &&
        WEEKDAYS[weekdayColumn(day)]?.startsWith(weekday.toLowerCase())
      if (isMeant) return ParsingComponents.createRelativeFromReference(reference, { day: days })
    }
    return null
  },
}

/** The parser puts the ends of "Friday 9pm to midnight" into two weeks. */
const oneDayForBothEnds: Refiner = {
  refine: (_context, phrases) => {
    for (const { start, end } of phrases) {
      if (!end) continue
      if (!saysDay(end)) copyDay(start, end)
      else if (!saysDay(start)) copyDay(end, start)
      const startMinute = start.isCertain('hour') ? minuteOf(start) : 0
      const isPastMidnight = end.isCertain('hour') && minuteOf(end) <= startMinute
      if (isPastMidnight && isSameDay(start, end)) end.addDurationAsImplied({ day: 1 })
    }
    return phrases
  },
}

export const englishParser = casual.clone()
englishParser.parsers.push(dayAfterTomorrow, nextWeekMonday, saturdayThe11th)
englishParser.refiners.push(oneDayForBothEnds)

export function saysDay(part: ParsedComponents): boolean {
  return DAY_PARTS.some((field) => part.isCertain(field))
}

function copyDay(from: ParsingComponents, to: ParsingComponents) {
  for (const field of DAY_PARTS) {
    const value = from.get(field)
    if (value === null) continue
    if (from.isCertain(field)) to.assign(field, value)
    else to.imply(field, value)
  }
}

function isSameDay(a: ParsedComponents, b: ParsedComponents): boolean {
  return (['day', 'month', 'year'] as const).every((field) => a.get(field) === b.get(field))
}

function minuteOf(part: ParsedComponents): number {
  return (part.get('hour') ?? 0) * 60 + (part.get('minute') ?? 0)
}
