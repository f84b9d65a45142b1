import type { ParsedComponents, ParsingReference } from 'chrono-node'
import { addDays } from '../dayKeys'
import { type CalendarParts, type ClockParts, DAY_MS, offsetAt, zonedNowParts } from '../zones'
import { saysDay } from './englishParser'
import { type DatePhrase, parseDates } from './parseDates'
import { touchesWordAt } from './touchesWordAt'

export type HighlightWall = CalendarParts & ClockParts

/** A date phrase in a text. The fields of the end are there for a stretch of time only. */
export type DateHighlight = {
  start: number
  end: number
  text: string
  date: Date
  /** The phrase itself says the hour, the day, or whether it is morning or afternoon. */
  hasTime: boolean
  hasDay: boolean
  meridiemCertain: boolean
  startWall: HighlightWall
  endDate?: Date
  endHasTime?: boolean
  endMeridiemCertain?: boolean
  endWall?: HighlightWall
}

const AMOUNT =
  '(?:\\d+(?:[.,]\\d+)?|half(?:\\s+an?)?|an?|one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|fifteen|twenty|thirty|forty|fifty|sixty|few|several|couple(?:\\s+of)?)'
const UNIT = '(?:sec(?:ond)?s?|min(?:ute)?s?|hours?|hrs?|days?|weeks?|wks?|months?|years?|yrs?)'
const DURATION = `\\b${AMOUNT}\\s*${UNIT}\\b`

const HOLDS_DURATION = new RegExp(DURATION, 'i')
const DURATION_TAIL = new RegExp(`\\s+for\\s+(?:the\\s+next\\s+)?${DURATION}$`, 'i')
const BEGINS_WITH_FOR = /^for\b/i
const FOR_BEFORE = /\bfor(?:\s+the)?\s+$/i
const RELATIVE_WORD = /\b(?:from\s+now|later|ago|before)\b/i
const PAST_WORD = /\b(?:last|past|previous|prev|ago)\b/i
const PAST_WORD_BEFORE = /\b(?:last|past|previous|prev)\s+$/i
const PART_OF_THIS_DAY = /\bthis\s+(?:morning|afternoon|evening|night)\b/i
const NOW = /^(?:right\s+)?now$/i

// People also write down what has just been: "Dinner with Ana 20 April".
const RECENT_DAYS = 60

/** The date phrases of an English text, on the clock of `zone` or else of the device. */
export function extractDateHighlights(
  text: string,
  now = new Date(),
  zone?: string,
): DateHighlight[] {
  if (text.trim() === '') return []
  const today = zone === undefined ? deviceWall(now) : zonedNowParts(now, zone)
  const offset = zone === undefined ? undefined : offsetAt(zone, now.getTime())
  const reference = { instant: now, timezone: offset && Math.round(offset / 60_000) }

  return parseDates(text, reference)
    .flatMap((phrase) => withoutDurationTail(text, phrase, reference))
    .map((phrase) => highlightOf(phrase, daysToComing(text, phrase, today)))
    .filter((highlight) => isMeantAsDate(text, highlight))
    .sort((a, b) => a.start - b.start)
}

/** "Tomorrow at 3 for two hours" says when only up to its "for". */
function withoutDurationTail(
  text: string,
  phrase: DatePhrase,
  reference: ParsingReference,
): DatePhrase[] {
  const tail = DURATION_TAIL.exec(phrase.text)
  if (!tail) return [phrase]
  const shorter = text.slice(0, phrase.index + tail.index)
  return parseDates(shorter, reference).filter(({ index }) => index === phrase.index)
}

/** The parser takes the nearest Monday or 31 December, people mean the one to come. */
function daysToComing(text: string, phrase: DatePhrase, today: CalendarParts): number {
  const { start } = phrase
  const wall = wallOf(start)
  const daysAgo = (dayTime(today) - dayTime(wall)) / DAY_MS
  if (daysAgo <= 0 || PAST_WORD.test(phrase.text)) return 0
  if (PAST_WORD_BEFORE.test(wordsBefore(text, phrase.index))) return 0
  const saysDate = start.isCertain('day') || start.isCertain('month')
  if (start.isCertain('weekday')) return saysDate ? 0 : 7
  const isLongAgo = saysDate && !start.isCertain('year') && daysAgo > RECENT_DAYS
  return isLongAgo ? (dayTime({ ...wall, year: wall.year + 1 }) - dayTime(wall)) / DAY_MS : 0
}

function highlightOf(phrase: DatePhrase, shiftDays: number): DateHighlight {
  const { index, text, start, end } = phrase
  const highlight = {
    start: index,
    end: index + text.length,
    text,
    date: addDays(start.date(), shiftDays),
    hasTime: start.isCertain('hour'),
    hasDay: saysDay(start) || PART_OF_THIS_DAY.test(text),
    meridiemCertain: start.isCertain('meridiem'),
    startWall: shiftWall(wallOf(start), shiftDays),
  }
  if (!end) return highlight
  return {
    ...highlight,
    endDate: addDays(end.date(), shiftDays),
    endHasTime: end.isCertain('hour'),
    endMeridiemCertain: end.isCertain('meridiem'),
    endWall: shiftWall(wallOf(end), shiftDays),
  }
}

function isMeantAsDate(text: string, { start, end, text: phrase }: DateHighlight): boolean {
  if (NOW.test(phrase.trim()) || touchesWordAt(text, start, end)) return false
  if (RELATIVE_WORD.test(phrase)) return true
  const isLength = HOLDS_DURATION.test(phrase) && FOR_BEFORE.test(wordsBefore(text, start))
  return !BEGINS_WITH_FOR.test(phrase) && !isLength
}

/** Just the last few: a long note would otherwise be read again for each of its dates. */
function wordsBefore(text: string, position: number): string {
  return text.slice(Math.max(0, position - 40), position)
}

function wallOf(part: ParsedComponents): HighlightWall {
  return {
    year: part.get('year') ?? 1970,
    month: part.get('month') ?? 1,
    day: part.get('day') ?? 1,
    hour: part.get('hour') ?? 0,
    minute: part.get('minute') ?? 0,
  }
}

function shiftWall(wall: HighlightWall, days: number): HighlightWall {
  const moved = new Date(dayTime({ ...wall, day: wall.day + days }))
  return {
    ...wall,
    year: moved.getUTCFullYear(),
    month: moved.getUTCMonth() + 1,
    day: moved.getUTCDate(),
  }
}

function dayTime({ year, month, day }: CalendarParts): number {
  return Date.UTC(year, month - 1, day)
}

function deviceWall(now: Date): CalendarParts {
  return { year: now.getFullYear(), month: now.getMonth() + 1, day: now.getDate() }
}
