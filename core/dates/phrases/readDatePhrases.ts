import { dayNumberOf, shiftDay } from '../dayKeys'
import { dayMinuteAt } from '../dayMinutes'
import { UNTIL } from './datePatterns'
import type { DateHabits } from './days/dayReading'
import { shiftBy } from './days/distances'
import { countsAsTime, isOrdinaryWord, isPartOfName, isRuledOut } from './otherMeanings'
import { type Piece, partOfDay } from './phrasePieces'
import { type Points, pointInZone, pointsOfClock, pointsOfDays } from './phrasePoints'
import { withoutLinks } from './readableText'
import { readLine } from './readLine'
import { earliestByPart, earliestByWords } from './times/usualHours'
import { touchesWordAt } from './touchesWordAt'

/** A date or time found in a text, converted to the person's time zone. */
export type DatePhrase = Points & {
  start: number
  end: number
  hasDay: boolean
}

export type ReadingContext = DateHabits & {
  now: Date
  zone: string
  /** The day to use for a time without one. */
  day?: string
}

// A date further away is usually part of a name: "Talk on 5 May 1968".
const MAX_DAYS_AWAY = 3650

const RANGE = new RegExp(
  `^(?:[^\\S\\n\\r]?[-–—][^\\S\\n\\r]?|\\s(?:to|${UNTIL}|through|thru)\\s)$`,
  'i',
)
const MAX_RANGE_GAP = 9
const YEAR = { unit: 'month', count: 12 } as const
const MAX_SENTENCE_LENGTH = 200
const LINE = /[^\n\r]+/g

/** Finds all dates and times in an English text, in order. */
export function readDatePhrases(text: string, context: ReadingContext): DatePhrase[] {
  const today = dayMinuteAt(context.now, context.zone).day
  // A date is always within one line, but a link may span several, so links are blanked out first.
  return [...withoutLinks(text).matchAll(LINE)].flatMap(({ 0: line, index }) =>
    phrasesOfLine(line, today, context).map((phrase) => ({
      ...phrase,
      start: phrase.start + index,
      end: phrase.end + index,
    })),
  )
}

function phrasesOfLine(line: string, today: string, context: ReadingContext): DatePhrase[] {
  const { saysWhen = false, dayFirst = false, isPlan = false, isPast = false } = context
  const { words, pieces } = readLine(line, { today, saysWhen, dayFirst, isPlan, isPast })
  return phrasesOf(words, pieces, context).filter(
    ({ start, end, from }) =>
      Math.abs(dayNumberOf(from.day) - dayNumberOf(today)) <= MAX_DAYS_AWAY &&
      !touchesWordAt(words, start, end) &&
      !isOrdinaryWord(words, { start, end }, saysWhen),
  )
}

function phrasesOf(text: string, pieces: readonly Piece[], context: ReadingContext): DatePhrase[] {
  const hasDay = context.day !== undefined || pieces.some(({ days }) => days)
  const hasClearDay = pieces.some(({ days }) => days && !days.mayBeNumber)
  const meant = pieces.filter((piece, n) => {
    if (piece.days?.mayBeNumber && hasClearDay) return false
    if (!context.isPast && isRuledOut(text, piece)) return false
    return piece.days
      ? !isPartOfName(text, piece, pieces[n + 1])
      : countsAsTime(text, piece, { hasDay, saysWhen: context.saysWhen ?? false })
  })
  // With `saysWhen`, a time without a day nearby is on the first day that the line names.
  const fallbackDay = context.saysWhen ? meant.find(({ days }) => days) : undefined
  const phrases: DatePhrase[] = []
  let lastDay: Piece | undefined
  for (const [n, piece] of meant.entries()) {
    if (piece.days) lastDay = piece
    const nearDay =
      lastDay && isOneSentence(text, lastDay, piece)
        ? lastDay
        : dayFromNextPiece(text, piece, meant[n + 1])
    const phrase = phraseOf(text, piece, nearDay ?? fallbackDay, context)
    const last = phrases.at(-1)
    const range = last && rangeOf(text, last, phrase, piece, context.isPlan)
    if (range) {
      phrases[phrases.length - 1] = range
      // In "Monday to Friday camp at 9", the time is on Monday.
      lastDay = meant[n - 1]
    } else phrases.push(phrase)
  }
  return phrases
}

/** Whether a time may belong to a day earlier in the same sentence: "Friday dinner with Ana at 8". */
function isOneSentence(text: string, a: Piece, b: Piece): boolean {
  return b.start - a.end < MAX_SENTENCE_LENGTH && !/[.!?]\s/.test(text.slice(a.end, b.start))
}

/** Returns the next piece if it names the day for this one: "At 8 with Ana on Friday". */
function dayFromNextPiece(text: string, piece: Piece, next: Piece | undefined): Piece | undefined {
  const isClose = next?.days && next.start - piece.end < MAX_SENTENCE_LENGTH
  return isClose && !/[,.;:!?]\s/.test(text.slice(piece.end, next.start)) ? next : undefined
}

/** `dayPiece` supplies the day if the phrase has only a time. */
function phraseOf(
  text: string,
  piece: Piece,
  dayPiece: Piece | undefined,
  { now: instant, zone, day }: ReadingContext,
): DatePhrase {
  const { start, end, days, clock } = piece
  const phrase = { start, end, hasDay: days !== undefined }
  if (days?.minutesFromNow !== undefined) {
    const from = dayMinuteAt(instant.getTime() + days.minutesFromNow * 60_000, zone)
    return { ...phrase, from, to: null }
  }
  if (!clock) return { ...phrase, ...pointsOfDays(days) }

  const firstDay = dayPiece?.days?.first ?? day
  const lineDay = firstDay === undefined ? undefined : { first: firstDay, last: firstDay }
  const part = partOfDay(piece) ?? (dayPiece && partOfDay(dayPiece))
  const points = pointsOfClock(clock, days ?? lineDay, {
    now: dayMinuteAt(instant, piece.zone ?? zone),
    earliest: part ? earliestByPart(part) : earliestByWords(text, start, end),
    isNight: part === 'night',
  })
  if (!piece.zone) return { ...phrase, ...points }
  const from = pointInZone(points.from, piece.zone, zone)
  return { ...phrase, from, to: points.to && pointInZone(points.to, piece.zone, zone) }
}

/**
 * Joins two phrases into a range such as "Friday 6pm to Sunday 2pm", or returns null. In "Monday to Friday", Friday is
 * the one after that Monday.
 */
function rangeOf(
  text: string,
  first: DatePhrase,
  second: DatePhrase,
  { days }: Piece,
  isPlan = false,
): DatePhrase | null {
  if (!first.hasDay || !days || first.to || second.start - first.end > MAX_RANGE_GAP) return null
  const joiner = text.slice(first.end, second.start)
  const isBetween = /\bbetween\s$/i.test(text.slice(Math.max(0, first.start - 9), first.start))
  if (!RANGE.test(joiner) && !(isBetween && /^\sand\s$/i.test(joiner))) return null
  const { day, minute } = second.to ?? second.from
  const isWeekBefore = days.isWeekday && day < first.from.day
  const lastDay = isWeekBefore ? shiftDay(day, 7) : day
  // On 28 December, "24 Dec to 2 Jan" means a range that has already begun.
  const yearBefore = shiftBy(first.from.day, YEAR, -1)
  const hasBegun = isPlan && lastDay < first.from.day && lastDay > yearBefore
  const firstDay = hasBegun ? yearBefore : first.from.day
  if (lastDay <= firstDay) return null
  // "Monday to Friday 9 to 5" and "28 Dec to 3 Jan at 9" have the start time in the last part.
  const from = { day: firstDay, minute: first.from.minute ?? second.from.minute }
  const hasEnd = first.from.minute !== null || second.to !== null
  const to = { day: lastDay, minute: hasEnd ? minute : null }
  return { ...first, end: second.end, from, to }
}
