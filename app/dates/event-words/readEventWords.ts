import { daysFromTodayKey } from '@fendles/core/dates/dayWords'
import type { DateHighlight } from '@fendles/core/dates/phrases/dateHighlights'
import { detectDateSpans } from '@fendles/core/dates/phrases/detectDateSpans'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import {
  DEFAULT_LENGTH_MINUTES,
  isWholeDay,
  lengthOf,
  MIN_LENGTH_MINUTES,
  moveToDay,
  spanBetween,
  type TimedSpan,
  timedSpan,
  type WhenSpan,
  wholeDaySpan,
} from '../whenSpan'
import { findDurationWords } from './durationWords'
import { eventStart } from './eventStart'
import { findEventTime, findPartOfDay } from './eventTime'
import { rangeLength } from './guessedClock'
import { clockSpanOf, firstDayOf, lastDayOf, lastsDays } from './phraseSpan'
import { mergeRuns, overlaps, type Run } from './textRuns'

/** When an event is, the words that say so, and those words as one text. */
export type EventReading = { span: WhenSpan; runs: Run[]; phrase: string }

export type EventLineContext = {
  now: Date
  zone: string
  /** Holds as far as the words say nothing else. */
  startingSpan?: WhenSpan | null
}

export const PHRASE_JOINER = ' … '

// A day further away belongs to the name: "Talk on 5 May 1968".
const FARTHEST_DAYS = 3650
const MONTH_ONLY =
  /^(?:jan|feb|mar|apr|may|june?|july?|aug|sept?|oct|nov|dec)[a-z]*\.?(?:\s+\d{4})?$/i

/** Reads the time of an event from the one line that a person types for it. */
export function readEventWords(text: string, context: EventLineContext): EventReading | null {
  const { now, zone, startingSpan = null } = context
  const today = dayKeyInZone(now, zone)
  const phrases = detectDateSpans(text, now, zone).filter((phrase) => isPlannable(phrase, today))
  const dayPhrase = phrases.find(({ hasDay }) => hasDay)
  const longSpan = dayPhrase && longSpanOf(dayPhrase)
  if (longSpan) return readingOf(text, longSpan, [dayPhrase])

  const days = dayPhrase ? daysOf(dayPhrase, startingSpan) : startingSpan
  const duration = findLength(text, phrases)
  const length = Math.max(duration?.minutes ?? usualLength(startingSpan), MIN_LENGTH_MINUTES)
  const takesPartOfDay = dayPhrase ? !dayPhrase.endWall : days !== null && isWholeDay(days)
  const time =
    findEventTime(text, phrases, duration) ?? (takesPartOfDay ? findPartOfDay(text) : null)

  if (time) {
    const start = eventStart(text, { time, day: days?.startDay ?? null }, context)
    if (time.second) {
      const span = timedSpan(start.day, start.minute, rangeLength(start.minute, time.second))
      return readingOf(text, span, [dayPhrase, time.run])
    }
    const endDay = days && isWholeDay(days) && days.endDay > start.day ? days.endDay : start.day
    const span = spanBetween(start, { day: endDay, minute: start.minute + length })
    return readingOf(text, span, [dayPhrase, time.run, duration])
  }
  if (duration && days && !isWholeDay(days)) {
    const span = timedSpan(days.startDay, days.startMinute, length)
    return readingOf(text, span, [dayPhrase, duration])
  }
  return dayPhrase && days ? readingOf(text, days, [dayPhrase]) : null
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

function isPlannable(phrase: DateHighlight, today: string): boolean {
  if (/\bago\b/i.test(phrase.text) || MONTH_ONLY.test(phrase.text)) return false
  const distance = daysFromTodayKey(firstDayOf(phrase), today)
  return distance !== null && Math.abs(distance) <= FARTHEST_DAYS
}

/** "Friday 6pm to Sunday 2pm" leaves nothing to guess. */
function longSpanOf(phrase: DateHighlight): TimedSpan | null {
  const isCertain = phrase.meridiemCertain && phrase.endMeridiemCertain
  return isCertain && lastsDays(phrase) ? clockSpanOf(phrase) : null
}

function daysOf(phrase: DateHighlight, startingSpan: WhenSpan | null): WhenSpan {
  const day = firstDayOf(phrase)
  const lastDay = lastDayOf(phrase)
  return lastDay === day && startingSpan ? moveToDay(startingSpan, day) : wholeDaySpan(day, lastDay)
}

/** The "2 hours" of "2 hours from now" are no length. */
function findLength(text: string, phrases: readonly Run[]) {
  const duration = findDurationWords(text)
  return duration && !phrases.some((phrase) => overlaps(phrase, duration)) ? duration : null
}

function usualLength(startingSpan: WhenSpan | null): number {
  return startingSpan && !isWholeDay(startingSpan) ? lengthOf(startingSpan) : DEFAULT_LENGTH_MINUTES
}
