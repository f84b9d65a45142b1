import { remainder } from '../../values/remainder'
import {
  dayNumberOf,
  daysFrom,
  isDayKey,
  mondayOf,
  monthKeyOfDay,
  shiftDay,
  shiftMonth,
} from '../dayKeys'
import { dayMinuteAt, instantOfDayMinute, MINUTES_PER_DAY } from '../dayMinutes'
import { MONTH_NAMES, RANGE, WEEKDAY_NAMES } from './datePatterns'
import type { DateHabits, NamedDays } from './days/dayReading'
import { shiftBy } from './days/distances'
import type { Repeat } from './days/repeat'
import { countsAsTime, isOrdinaryWord, isOverruled, isRuledOut } from './otherMeanings'
import { type Piece, partOfDay } from './phrasePieces'
import { type Point, type Points, pointsOfClock, pointsOfDays } from './phrasePoints'
import { type PhraseRange, rangesOf } from './phraseRanges'
import { withoutLinks } from './readableText'
import { readLine } from './readLine'
import { exactly } from './times/clockTime'
import {
  earliestByPart,
  earliestByWords,
  isNightJourney,
  mayBeBeforeNoon,
} from './times/usualHours'
import { touchesWordAt } from './touchesWordAt'

/** A date or time found in a text. */
export type DatePhrase = Points &
  PhraseRange & {
    hasDay: boolean
    /** The day is just a weekday, so it could also be in another week. */
    isWeekday: boolean
    /** For a time without a day of its own: where the phrase begins that names its day. */
    dayAt: number | null
    repeat?: Repeat
    /** The words that say when a repeat begins: "13 June" in "13 June every year". */
    since?: PhraseRange
  }

export type ReadingContext = DateHabits & {
  now: Date
  zone: string
  /** The day to use for a time without one. */
  day?: string
  /** Dates that the text has named before. Their weekdays mean them: "Monday" below "Week beginning 14 September". */
  namedDays?: readonly string[]
  /** Words that aren't dates, because the person said so. */
  ignored?: readonly string[]
}

// A date further away is usually part of a name: "Talk on 5 May 1968".
const MAX_DAYS_AWAY = 3650

const MAX_RANGE_GAP = 9
const BEGINS_WITH_WEEKDAY = new RegExp(`^${WEEKDAY_NAMES}\\b`, 'i')
const LINE_BEGINS_WITH_WEEKDAY = new RegExp(`^[^\\p{L}\\p{N}]*${WEEKDAY_NAMES}\\b`, 'iu')
/** "3 July", "3/7" and "Boxing Day", but not "the 3rd" */
const NAMES_MONTH = new RegExp(`\\b(?:${MONTH_NAMES})\\b|\\d[./-]\\d|^\\D+$`, 'i')
const MAX_SENTENCE_LENGTH = 200
/**
 * Below "Sat 12 September: party", the line "Monday: dentist" is about the Monday after it, but "Thursday: dentist" may be
 * about the one before.
 */
const PLANNED_DAYS = 5
/** Before the date in "Week beginning 14 September", "W/C 14/9" and "Week 3 (14 September)" */
const WEEK_OF = /\b(?:week (?:\d\d?|beginning|commencing|starting|of)|w\/?[bc])[ :(–-]*$/i
const WEEKDAY_IN_SENTENCE = new RegExp(`^(?:(?![.!?]\\s).)*?\\b${WEEKDAY_NAMES}\\b`, 'i')
const IS_END = /\b(?:by|before|b4|due|deadline|ends?|closes?|expires?)\b[^,;.!?]{0,60}$/i
/** Not between the two characters of a Windows line break. */
const LINE = /^(?<!\r(?=\n)).*$/gm

// The levels of a note's outline. Markdown headings are on levels 1 to 6, and list items below `TEXT`.
const LABEL = 7
const TEXT = 8
const HEADING = /^ {0,3}(#{1,6})\s/
const BOLD_LINE = /^\s*(?:\*\*[^*]+\*\*|__[^_]+__):?\s*$/
const LIST_ITEM = /^(\s*)(?:[-*+•]|\d+[.)])\s/

/** Finds all dates and times in an English text, in order. */
export function readDatePhrases(text: string, context: ReadingContext): DatePhrase[] {
  const today = dayMinuteAt(context.now, context.zone).day
  const phrases: DatePhrase[] = []
  /** The days named above that still apply, outermost first: of headings, list items and the current paragraph. */
  let days: DayAbove[] = []
  let isNewParagraph = true
  // A date is always within one line, but a link may span several, so links are blanked out first.
  for (const { 0: line, index } of withoutLinks(text).matchAll(LINE)) {
    const level = outlineLevel(line)
    if (isNewParagraph || level !== TEXT) days = days.filter((outer) => outer.level < level)
    const above = days.at(-1)
    const namedDays = LINE_BEGINS_WITH_WEEKDAY.test(line) ? above?.plan : above?.namedDays
    const day = above?.day ?? context.day
    const found = phrasesOfLine(line, today, { ...context, day, namedDays })
    const last = found.findLast((phrase) => phrase.hasDay)
    if (last) {
      const reach = level === TEXT ? reachOfText(line, found) : level
      const named = last.isWeekday
        ? daysBelowWeekday(last, above)
        : daysBelowDate(line, last, reach)
      days = days.filter((outer) => outer.level < reach)
      days.push({ ...named, level: reach, day: last.from.day })
    }
    isNewParagraph = !/\S/.test(line)
    for (const phrase of found) {
      const dayAt = phrase.dayAt === null ? null : phrase.dayAt + index
      phrases.push({ ...phrase, start: phrase.start + index, end: phrase.end + index, dayAt })
    }
  }
  return phrases
}

/** A day that a line has named for those below. */
type DayAbove = DaysForWeekdays & {
  level: number
  /** The day of times without one. */
  day: string
}

type DaysForWeekdays = {
  /** The dates that weekdays refer to. */
  namedDays: readonly string[]
  /** The same for lines that begin with a weekday: "Saturday" is the day after the heading "Friday 2 March". */
  plan: readonly string[]
}

/** Without a date above, weekdays are the next ones: on a Wednesday, a plan from Monday to Sunday has today in it. */
function daysBelowWeekday({ from }: DatePhrase, above: DayAbove | undefined): DaysForWeekdays {
  if (!above?.plan.length) return { namedDays: [], plan: [] }
  return { ...above, plan: [...daysFrom(from.day, PLANNED_DAYS), ...above.plan] }
}

function daysBelowDate(
  line: string,
  { start, from, to }: DatePhrase,
  reach: number,
): DaysForWeekdays {
  const own = daysNamedAt(line, start, { first: from.day, last: to?.day ?? from.day })
  // As a date, "next week" is the day a week from now, which may be a Sunday.
  if (/^next week\b/i.test(line.slice(start))) {
    return { namedDays: [], plan: reach < Infinity ? daysFrom(mondayOf(from.day), 7) : [] }
  }
  if (reach < Infinity)
    return { namedDays: own, plan: [...daysFrom(from.day, PLANNED_DAYS), ...own] }
  // In "Rome 18–21 March" and "Dentist Friday", the dentist isn't in Rome.
  return { namedDays: to ? [] : own, plan: own }
}

function outlineLevel(line: string): number {
  const heading = HEADING.exec(line)?.[1]
  if (heading) return heading.length
  if (BOLD_LINE.test(line)) return LABEL
  const indent = LIST_ITEM.exec(line)?.[1]
  return indent === undefined ? TEXT : TEXT + 1 + indent.length
}

/** The level on which a day in a line of text applies to the lines below. */
function reachOfText(line: string, found: readonly DatePhrase[]): number {
  if (isDayHeading(line, found) || found.some(({ start }) => isWeekOf(line, start))) return LABEL
  // "Sat 6 March: Lisbon" or "For the party on Saturday:", with a list below. In "Dentist on Friday" and "- Call Ana at
  // 11", the call isn't on Friday.
  const beginsWithDay = found[0]?.hasDay && !/[\p{L}\p{N}]/u.test(line.slice(0, found[0].start))
  return beginsWithDay || /:\s*$/.test(line) ? TEXT : Infinity
}

/** Whether a line names a day and nothing else. */
function isDayHeading(line: string, [phrase, another]: readonly DatePhrase[]): boolean {
  if (!phrase?.hasDay || another || phrase.to || phrase.from.minute !== null) return false
  return !/[\p{L}\p{N}]/u.test(line.slice(0, phrase.start) + line.slice(phrase.end))
}

/**
 * The phrase with the first time of a day. In "Friday dinner with Ana at 8" and "train 17:42, arrives 19:58 Friday", it
 * isn't the one with the day.
 */
export function withTimeOf(day: DatePhrase, phrases: readonly DatePhrase[]): DatePhrase {
  const isOfDay = (phrase: DatePhrase) => phrase === day || phrase.dayAt === day.start
  return phrases.find((phrase) => phrase.from.minute !== null && isOfDay(phrase)) ?? day
}

function phrasesOfLine(line: string, today: string, context: ReadingContext): DatePhrase[] {
  const { saysWhen = false, dayFirst, locale, isPlan, isPast } = context
  const { words, pieces } = readLine(line, { today, saysWhen, dayFirst, locale, isPlan, isPast })
  return phrasesOf(words, pieces, context).filter(
    ({ start, end, from }) =>
      Math.abs(dayNumberOf(from.day) - dayNumberOf(today)) <= MAX_DAYS_AWAY &&
      !touchesWordAt(words, start, end) &&
      !isOrdinaryWord(words, { start, end }, saysWhen),
  )
}

function phrasesOf(text: string, pieces: readonly Piece[], context: ReadingContext): DatePhrase[] {
  const today = dayMinuteAt(context.now, context.zone).day
  const hasDay = context.day !== undefined || pieces.some(({ days }) => days)
  const hasDayWithTime = pieces.some(({ days, clock }) => days && clock)
  const hasClearDay = pieces.some(({ days }) => days && !days.isWeak && !days.repeat)
  const ignored = context.ignored?.flatMap((words) => rangesOf(text, words)) ?? []
  const counting = pieces.filter((piece, n) => {
    if (ignored.some(({ start, end }) => start <= piece.start && piece.end <= end)) return false
    if (piece.days?.isWeak && hasClearDay) return false
    if (!context.isPast && isRuledOut(text, piece, { today, next: pieces[n + 1] })) return false
    return piece.days
      ? !isOverruled(text, piece, { previous: pieces[n - 1], next: pieces[n + 1] })
      : countsAsTime(text, piece, { hasDay, hasDayWithTime, saysWhen: context.saysWhen ?? false })
  })
  const meant = context.isPast ? counting : weekdaysOnNamedDates(text, counting, context)
  // With `saysWhen`, a time without a day nearby is on the first day that the line names.
  const firstDay = context.saysWhen ? meant.find(({ days }) => days) : undefined
  const phrases: DatePhrase[] = []
  const lastDayIndex = meant.findLastIndex(({ days }) => days)
  let lastDay: Piece | undefined
  for (const [n, piece] of meant.entries()) {
    if (piece.days) lastDay = piece
    const closeDay =
      lastDay && (context.saysWhen || isOneSentence(text, lastDay, piece))
        ? lastDay
        : dayFromNextPieces(text, piece, meant.slice(n + 1, n + 3))
    // "Kick-off 10.30. Sunday away to Marlow" isn't today, and "call Ana at 5. Party on Friday" not on Friday.
    if (!closeDay && !context.saysWhen && n < lastDayIndex) continue
    const dayAt = piece.days || !closeDay ? null : closeDay.start
    const found = phraseOf(text, piece, closeDay ?? firstDay ?? lastDay, context)
    if (!found) continue
    const phrase = { ...found, dayAt }
    // A line that says when keeps at least the day.
    if (piece.clock && phrase.from.minute === null && !context.saysWhen) continue
    const last = phrases.at(-1)
    const range = last && rangeOf(text, last, phrase, piece, context)
    if (range) {
      phrases[phrases.length - 1] = range
      // In "Monday to Friday camp at 9", the time is on Monday.
      lastDay = meant[n - 1]
    } else phrases.push(phrase)
  }
  return phrases
}

/** In "The gala is on Saturday 13 February. Be there at 8am on Saturday", both are the same Saturday. */
function weekdaysOnNamedDates(
  text: string,
  pieces: readonly Piece[],
  { namedDays = [] }: ReadingContext,
): readonly Piece[] {
  const dates = new Map<number, string>()
  const addDates = (days: readonly string[]) => {
    for (const day of days) dates.set(dayNumberOf(day) % 7, day)
  }
  addDates(namedDays)
  return pieces.map((piece) => {
    const { start, days } = piece
    if (!days || days.repeat) return piece
    if (days.isWeekday) {
      if (/\bthis\s$/i.test(text.slice(Math.max(0, start - 6), start))) return piece
      const date = dates.get(dayNumberOf(days.first) % 7)
      // Only in a plan for several days can the weekday be over.
      const isNamed = date !== undefined && (date > days.first || dates.size > 2)
      return isNamed ? { ...piece, days: { ...days, first: date, last: date } } : piece
    }
    addDates(daysNamedAt(text, start, days))
    return piece
  })
}

/**
 * The days that weekdays after a date refer to: all those of "5–9 July" and "week beginning 5 July", but otherwise only
 * dates with their weekday, such as "Saturday 13 February" and "4 July (Saturday)".
 */
function daysNamedAt(
  text: string,
  start: number,
  { first, last }: Pick<NamedDays, 'first' | 'last'>,
): string[] {
  if (isWeekOf(text, start)) return daysFrom(first, 7)
  if (first < last && last < shiftDay(first, 7))
    return daysFrom(first, 7).filter((day) => day <= last)
  const sentence = text.slice(start, start + MAX_SENTENCE_LENGTH)
  return WEEKDAY_IN_SENTENCE.test(sentence) ? [first, last] : []
}

function isWeekOf(text: string, start: number): boolean {
  return WEEK_OF.test(text.slice(Math.max(0, start - 20), start))
}

/** Whether a time may belong to a day earlier in the same sentence: "Friday dinner with Ana at 8". */
function isOneSentence(text: string, a: Piece, b: Piece): boolean {
  return b.start - a.end < MAX_SENTENCE_LENGTH && !/[.!?]\s/.test(text.slice(a.end, b.start))
}

/** Returns the piece that names the day for this one: "At 8 with Ana on Friday", "10:02 Leeds 12:15 London Friday". */
function dayFromNextPieces(
  text: string,
  piece: Piece,
  others: readonly Piece[],
): Piece | undefined {
  const next = others.find(({ days }) => days)
  const isClose = next?.days && next.start - piece.end < MAX_SENTENCE_LENGTH
  return isClose && !/[,.;:!?]\s/.test(text.slice(piece.end, next.start)) ? next : undefined
}

/** `dayPiece` supplies the day if the phrase has only a time. */
function phraseOf(
  text: string,
  piece: Piece,
  dayPiece: Piece | undefined,
  { now: instant, zone, day }: ReadingContext,
): Omit<DatePhrase, 'dayAt'> | null {
  const { start, end, days, clock } = piece
  const phrase = {
    start,
    end,
    hasDay: days !== undefined,
    isWeekday: days?.isWeekday ?? false,
    repeat: days?.repeat,
  }
  if (days?.minutesFromNow !== undefined) {
    const from = dayMinuteAt(instant.getTime() + days.minutesFromNow * 60_000, zone)
    return { ...phrase, from, to: null }
  }
  const now = dayMinuteAt(instant, piece.zone ?? zone)
  if (!clock) return { ...phrase, ...pointsOfDays(days, partOfDay(piece), now) }

  const { first = day, isWeekday, repeat } = dayPiece?.days ?? {}
  const lineDay = first === undefined ? undefined : { first, last: first, isWeekday, repeat }
  const part = partOfDay(piece) ?? (dayPiece && partOfDay(dayPiece))
  const earliest = part ? earliestByPart(part) : earliestByWords(text, start, end)
  // "Offer ends Sunday at midnight" is about Sunday.
  const before = text.slice(Math.max(0, start - MAX_SENTENCE_LENGTH), start)
  const isLastMinute = clock.first.minute === MINUTES_PER_DAY && IS_END.test(before)
  const time = isLastMinute ? exactly(MINUTES_PER_DAY - 1) : clock
  const points = pointsOfClock(time, days ?? lineDay, {
    now,
    earliest,
    mayBeBeforeNoon: !part && mayBeBeforeNoon(clock, earliest),
    isNight: part === 'night',
    isNightJourney: isNightJourney(text, start, end),
  })
  if (!points) return null
  if (!piece.zone) return { ...phrase, ...points }
  const from = { ...points.from, zone: piece.zone }
  return { ...phrase, from, to: points.to && { ...points.to, zone: piece.zone } }
}

/**
 * Joins two phrases into a range such as "Friday 6pm to Sunday 2pm", or returns null. In "Monday to Friday" and "13 July
 * to Friday", Friday is the next one after the first day.
 */
function rangeOf(
  text: string,
  start: DatePhrase,
  second: DatePhrase,
  { days }: Piece,
  { zone, isPlan }: ReadingContext,
): DatePhrase | null {
  if (!start.hasDay || start.to || start.repeat || second.repeat) return null
  if (second.start - start.end > MAX_RANGE_GAP) return null
  const joiner = text.slice(start.end, second.start)
  const isBetween = /\bbetween\s$/i.test(text.slice(Math.max(0, start.start - 9), start.start))
  if (!RANGE.test(joiner) && !(isBetween && /^\sand\s$/i.test(joiner))) return null
  const last = second.to ?? second.from
  const hasMonth = !start.isWeekday && NAMES_MONTH.test(text.slice(start.start, start.end))
  const lastWords = text.slice(second.start, second.end)
  // "Wednesday to Friday next week" and "Monday to Friday 3 July" begin in that week.
  const isThatWeek = start.isWeekday && !days?.isWeekday && BEGINS_WITH_WEEKDAY.test(lastWords)
  const first = isThatWeek ? movedToWeekBefore(start, last.day) : start
  const isRelative = days && (days.isWeekday || (hasMonth && !NAMES_MONTH.test(lastWords)))
  const lastDay =
    isRelative && last.day < first.from.day
      ? nextDayNamed(lastWords, last.day, first.from.day)
      : last.day
  const to = { ...last, day: lastDay, zone: last.zone ?? first.from.zone }
  if (first.from.minute !== null && last.minute !== null) {
    // A flight to the west can land at an earlier local time than it left.
    if (momentOf(to, zone) > momentOf(first.from, zone)) return { ...first, end: second.end, to }
    if (!days) return { ...first, end: second.end, to: { ...to, day: shiftDay(lastDay, 1) } }
  }
  if (!days) return null
  // On 28 December, "24 Dec to 2 Jan" and "24th to 2nd" mean a range that has already begun.
  const earlier = shiftBy(first.from.day, { unit: 'month', count: hasMonth ? 12 : 1 }, -1)
  const hasBegun = isPlan && lastDay < first.from.day && lastDay > earlier
  const firstDay = hasBegun ? earlier : first.from.day
  if (lastDay <= firstDay) return null
  // "Monday to Friday 9 to 5" and "28 Dec to 3 Jan at 9" have the start time in the last part.
  const from = { ...first.from, day: firstDay, minute: first.from.minute ?? second.from.minute }
  const hasEnd = first.from.minute !== null || second.to !== null
  return { ...first, end: second.end, from, to: { ...to, minute: hasEnd ? last.minute : null } }
}

function movedToWeekBefore(phrase: DatePhrase, lastDay: string): DatePhrase {
  const { from } = phrase
  const length = remainder(dayNumberOf(lastDay) - dayNumberOf(from.day), 7)
  return { ...phrase, from: { ...from, day: shiftDay(lastDay, -length) } }
}

/** In "6 March to the 12th", the 12th is in March. `day` is the next one from today. */
function nextDayNamed(words: string, day: string, start: string): string {
  const isDate = /\d(?:st|nd|rd|th)\b/i.test(words)
  if (!isDate) return shiftDay(start, remainder(dayNumberOf(day) - dayNumberOf(start), 7) || 7)
  const days = [0, 1, 2].map(
    (months) => `${shiftMonth(monthKeyOfDay(start), months)}${day.slice(7)}`,
  )
  return days.find((one) => one > start && isDayKey(one)) ?? day
}

function momentOf({ day, minute, zone }: Point, readerZone: string): number {
  return instantOfDayMinute({ day, minute: minute ?? 0 }, zone ?? readerZone)
}
