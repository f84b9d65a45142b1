import type { DayMinute } from '@fendles/core/dates/dayMinutes'
import { WEEKDAY_NAMES } from '@fendles/core/dates/phrases/datePatterns'
import type { Point } from '@fendles/core/dates/phrases/phrasePoints'
import { type DatePhrase, readDatePhrases } from '@fendles/core/dates/phrases/readDatePhrases'
import {
  DEFAULT_LENGTH_MINUTES,
  isWholeDay,
  lengthOf,
  MIN_LENGTH_MINUTES,
  moveToDay,
  spanBetween,
  timedSpan,
  type WhenSpan,
  wholeDaySpan,
} from '../whenSpan'
import { findDurationPhrase } from './durationPhrases'
import { mergeRuns, overlaps, type Run } from './textRuns'

/** When an event is, the words that say so, and those words as one text. */
export type EventReading = { span: WhenSpan; runs: Run[]; phrase: string }

type EventLineContext = {
  now: Date
  zone: string
  /** Holds as far as the words say nothing else. */
  startingSpan?: WhenSpan | null
}

const PHRASE_JOINER = ' … '

const PART_OF_DAY = /\b(?:in the )?(morning|afternoon|evening|night|tonight)\b/i
const PART_HOURS: Record<string, number> = {
  morning: 9,
  afternoon: 15,
  evening: 18,
  night: 20,
  tonight: 20,
}

// "Friday until midnight" says nothing of its start.
const ENDS_BEFORE = /\b(?:until|till|til)\s$/i

// An event is on one day or on days in a row. These say neither, and stay in its name.
const SEVERAL_DAYS = new RegExp(
  `\\b(?:(?:every|each)\\s(?:other\\s)?(?:${WEEKDAY_NAMES})|(?:${WEEKDAY_NAMES})(?:(?:\\s?[/,&+]\\s?|\\s)(?:(?:and|&)\\s)?(?:${WEEKDAY_NAMES}))+)s?\\b`,
  'gi',
)

/** Reads the time of an event from the one line that a person types for it. */
export function readEventPhrases(line: string, context: EventLineContext): EventReading | null {
  const text = line.replace(SEVERAL_DAYS, (days) => '|'.repeat(days.length))
  const { now, zone, startingSpan = null } = context
  const day = startingSpan?.startDay
  const phrases = readDatePhrases(text, { now, zone, day, saysWhen: true }).filter(
    ({ start, end }) => !/\bago$/i.test(text.slice(start, end)),
  )
  const dayPhrase = phrases.find(({ hasDay }) => hasDay)
  const days = dayPhrase ? daysOf(dayPhrase, startingSpan) : startingSpan
  const duration = findLength(text, phrases)
  const length = Math.max(duration?.minutes ?? usualLength(startingSpan), MIN_LENGTH_MINUTES)

  const time = findTime(text, phrases) ?? findPartOfDay(text, dayPhrase, days)
  if (time) {
    const { start, end } = time
    if (end) return readingOf(text, spanBetween(start, end), [dayPhrase, time.run])
    const lastDay = days && isWholeDay(days) && days.endDay > start.day ? days.endDay : start.day
    const span = spanBetween(start, { day: lastDay, minute: start.minute + length })
    return readingOf(text, span, [dayPhrase, time.run, duration])
  }
  if (duration && days && !isWholeDay(days)) {
    const span = timedSpan(days.startDay, days.startMinute, length)
    return readingOf(text, span, [dayPhrase, duration])
  }
  return dayPhrase && days ? readingOf(text, days, [dayPhrase]) : null
}

type FoundTime = { run: Run; start: DayMinute; end: DayMinute | null }

function findTime(text: string, phrases: readonly DatePhrase[]): FoundTime | null {
  for (const { start, end, from, to } of phrases) {
    if (!hasMinute(from) || ENDS_BEFORE.test(text.slice(Math.max(0, start - 7), start))) continue
    return { run: { start, end }, start: from, end: to && hasMinute(to) ? to : null }
  }
  return null
}

/** "Movie night Friday" begins in the evening, but a night alone isn't a time. */
function findPartOfDay(
  text: string,
  dayPhrase: DatePhrase | undefined,
  days: WhenSpan | null,
): FoundTime | null {
  const isOneDay = dayPhrase ? !dayPhrase.to : days !== null && isWholeDay(days)
  const match = isOneDay && days ? PART_OF_DAY.exec(text) : null
  const hour = match?.[1] && PART_HOURS[match[1].toLowerCase()]
  if (!days || !match || !hour) return null
  const run = { start: match.index, end: match.index + match[0].length }
  return { run, start: { day: days.startDay, minute: hour * 60 }, end: null }
}

function hasMinute(point: Point): point is DayMinute {
  return point.minute !== null
}

function readingOf(
  text: string,
  span: WhenSpan,
  words: readonly (Run | null | undefined)[],
): EventReading {
  const runs = mergeRuns(
    text,
    words.filter((run) => run != null),
  )
  const phrase = runs.map(({ start, end }) => text.slice(start, end)).join(PHRASE_JOINER)
  return { span, runs, phrase }
}

function daysOf({ from, to }: DatePhrase, startingSpan: WhenSpan | null): WhenSpan {
  return startingSpan && !to ? moveToDay(startingSpan, from.day) : wholeDaySpan(from.day, to?.day)
}

/** The "2 hours" of "2 hours from now" are no length. */
function findLength(text: string, phrases: readonly Run[]) {
  const duration = findDurationPhrase(text)
  return duration && !phrases.some((phrase) => overlaps(phrase, duration)) ? duration : null
}

function usualLength(startingSpan: WhenSpan | null): number {
  return startingSpan && !isWholeDay(startingSpan) ? lengthOf(startingSpan) : DEFAULT_LENGTH_MINUTES
}
