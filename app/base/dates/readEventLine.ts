import { dayNumberOf, shiftDay } from '@fendles/core/dates/dayKeys'
import {
  type DayMinute,
  dayMinute,
  dayMinuteAt,
  MINUTES_PER_DAY,
} from '@fendles/core/dates/dayMinutes'
import { localeHabits } from '@fendles/core/dates/localeHabits'
import { ARRIVES } from '@fendles/core/dates/phrases/datePatterns'
import { type Point, pointInZone } from '@fendles/core/dates/phrases/phrasePoints'
import { mergeRanges, type PhraseRange } from '@fendles/core/dates/phrases/phraseRanges'
import type { DatePhrase } from '@fendles/core/dates/phrases/readDatePhrases'
import { readTypedLine, type TypedLine } from '@fendles/core/dates/phrases/readTypedLine'
import type { PartOfDay } from '@fendles/core/dates/phrases/times/usualHours'
import { withUntil } from '@fendles/core/dates/phrases/withUntil'
import { remainder } from '@fendles/core/values/remainder'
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
} from './whenSpan'

/** `runs` are the ranges of the words that say the time, and `phrase` is their text. */
export type EventReading = {
  span: WhenSpan
  runs: PhraseRange[]
  phrase: string
  /** Whether the text says that the event repeats. Those words stay in its name. */
  saysRepeat: boolean
}

type EventLineContext = {
  now: Date
  zone: string
  /** The event's time so far. Typing "Friday" changes only its day. */
  startingSpan?: WhenSpan | null
  /** Words that don't say when, because the person said so. */
  ignored?: readonly string[]
}

const habits = localeHabits()

const PHRASE_JOINER = ' … '

const PART_HOURS: Record<PartOfDay, number> = {
  morning: 9,
  afternoon: 15,
  evening: 18,
  night: 20,
}

/** Finds the time of an event in the line that a person types. */
export function readEventLine(text: string, context: EventLineContext): EventReading | null {
  const { now, zone, startingSpan = null, ignored } = context
  const present = dayMinuteAt(now, zone)
  const day = startingSpan?.startDay
  const line = readTypedLine(text, { now, zone, day, ignored, ...habits })
  const hasTime = line.phrases.some(({ from }) => hasMinute(from))
  const phrases = line.phrases
    // A time such as "two days ago" doesn't say when an event will be, so it stays in the name.
    .filter(({ start, end }) => !/\bago$/i.test(text.slice(start, end)))
    .map((phrase) => inZone(hasTime ? onOneDayOfWeekend(text, phrase) : phrase, zone))
  const dayPhrase =
    phrases.find(({ repeat }) => repeat) ??
    phrases.find(({ hasDay }) => hasDay) ??
    phrases.find(({ from }) => !hasMinute(from))
  const readingOf = (span: WhenSpan, found: readonly (PhraseRange | null | undefined)[]) =>
    withWords(text, { span, dayPhrase, found })

  const untilDay = dayPhrase && !dayPhrase.repeat && lastDayIn(text, dayPhrase, day ?? present.day)
  if (untilDay) return readingOf(untilDay.span, [untilDay.run])
  const days = dayPhrase ? daysOf(dayPhrase, startingSpan) : startingSpan
  if (line.allDay && days) {
    const { startDay, endDay } = days
    return readingOf(wholeDaySpan(startDay, isWholeDay(days) ? endDay : startDay), [
      dayPhrase,
      line.allDay,
    ])
  }
  const length = Math.max(line.length?.minutes ?? usualLength(startingSpan), MIN_LENGTH_MINUTES)

  const time = findTime(text, phrases) ?? timeOfPart(line, dayPhrase, days)
  if (time) {
    const { start } = time
    const end = time.end ?? findArrival(text, phrases, time)
    // The party in "RSVP by Friday for the party on 16 January at 2pm" isn't on Friday.
    const isOtherDay = days && (start.day < days.startDay || start.day > days.endDay)
    const dayWords = isOtherDay ? phrases.find((phrase) => phrase.start === time.dayAt) : dayPhrase
    const lastDay =
      days && isWholeDay(days) && days.startDay === start.day ? days.endDay : start.day
    if (end) {
      const lastEnd = end.day < lastDay ? { ...end, day: lastDay } : end
      return readingOf(spanBetween(start, lastEnd), [dayWords, time.run])
    }
    const span = spanBetween(start, { day: lastDay, minute: start.minute + length })
    // On a Monday at noon, "Monday at 9am" means the next one.
    const isNextWeek = hasBegunToday(span, present) && dayPhrase?.isWeekday
    const nextSpan = isNextWeek ? moveToDay(span, shiftDay(span.startDay, 7)) : span
    return readingOf(nextSpan, [dayWords, time.run, line.length])
  }
  // The event already has a start, and the text only says when it ends or how long it lasts.
  if (days && !isWholeDay(days)) {
    const end = findEnd(text, phrases, days)
    if (end) return readingOf(end.span, [dayPhrase, end.run])
    if (line.length) {
      const span = timedSpan(days.startDay, days.startMinute, length)
      return readingOf(span, [dayPhrase, line.length])
    }
  }
  if (!dayPhrase || !days) return null
  // "Holiday for a week from 4 January"
  const dayCount = Math.floor((line.length?.minutes ?? 0) / MINUTES_PER_DAY)
  if (dayCount > 0 && isWholeDay(days)) {
    const lastDay = shiftDay(days.startDay, dayCount - 1)
    return readingOf(wholeDaySpan(days.startDay, lastDay), [dayPhrase, line.length])
  }
  // A time that isn't understood stays in the name.
  return readingOf(days, [dayPhrase.hasDay ? dayPhrase : null])
}

/** "Film this weekend at 8pm" doesn't last until Sunday. */
function onOneDayOfWeekend(text: string, phrase: DatePhrase): DatePhrase {
  const { start, end, from, to } = phrase
  if (!to || !/\bweekend\b/i.test(text.slice(start, end))) return phrase
  if (!hasMinute(from) || !hasMinute(to)) return { ...phrase, to: null }
  const day = to.minute > from.minute ? from.day : shiftDay(from.day, 1)
  return { ...phrase, to: { ...to, day } }
}

function inZone(phrase: DatePhrase, zone: string): DatePhrase {
  const { from, to } = phrase
  return { ...phrase, from: pointInZone(from, zone), to: to && pointInZone(to, zone) }
}

function hasBegunToday({ startDay, startMinute }: WhenSpan, present: DayMinute): boolean {
  return startDay === present.day && startMinute !== null && startMinute <= present.minute
}

type FoundEnd = { run: PhraseRange; span: WhenSpan }

/** In "holiday until 6 January", the date is the last day. The event begins on `firstDay`. */
function lastDayIn(text: string, phrase: DatePhrase, firstDay: string): FoundEnd | null {
  const run = withUntil(text, phrase)
  if (!run || phrase.to || hasMinute(phrase.from)) return null
  const { day } = phrase.from
  const weeks = Math.ceil((dayNumberOf(firstDay) - dayNumberOf(day)) / 7)
  const lastDay = phrase.isWeekday ? shiftDay(day, 7 * Math.max(0, weeks)) : day
  return lastDay < firstDay ? null : { run, span: wholeDaySpan(firstDay, lastDay) }
}

/** Handles "until 11pm" for an event that begins at eight. */
function findEnd(
  text: string,
  phrases: readonly DatePhrase[],
  { startDay, startMinute }: TimedSpan,
): FoundEnd | null {
  for (const phrase of phrases) {
    const run = withUntil(text, phrase)
    if (!run || phrase.hasDay || !hasMinute(phrase.from)) continue
    const { minute } = phrase.from
    const end = minute > startMinute ? minute : minute + MINUTES_PER_DAY
    const span = spanBetween({ day: startDay, minute: startMinute }, { day: startDay, minute: end })
    return { run, span }
  }
  return null
}

type FoundTime = {
  run: PhraseRange
  start: DayMinute
  end: DayMinute | null
  /** Where the words begin that name the day, if they aren't next to the time. */
  dayAt: number | null
}

function findTime(text: string, phrases: readonly DatePhrase[]): FoundTime | null {
  for (const { start, end, from, to, dayAt } of phrases) {
    if (!hasMinute(from) || withUntil(text, { start, end })) continue
    return { run: { start, end }, start: from, end: to && hasMinute(to) ? to : null, dayAt }
  }
  return null
}

/** Returns the end in "Train Friday 17:42, arrives 19:58". Its words stay in the name. */
function findArrival(
  text: string,
  phrases: readonly DatePhrase[],
  { run, start }: FoundTime,
): DayMinute | null {
  const last = phrases.find((phrase) => phrase.start > run.end)
  if (!last || !hasMinute(last.from) || !ARRIVES.test(text.slice(run.end, last.start))) return null
  if (last.hasDay) return lengthOf(spanBetween(start, last.from)) > 0 ? last.from : null
  const length = remainder(last.from.minute - start.minute, MINUTES_PER_DAY)
  // After "dep 22:10 arr 6:05", 6:05 was read as the evening.
  return length > MINUTES_PER_DAY / 2 ? null : { ...start, minute: start.minute + length }
}

/** "Movie night Friday" has a time only because its day is known. */
function timeOfPart(
  { partOfDay }: TypedLine,
  dayPhrase: DatePhrase | undefined,
  days: WhenSpan | null,
): FoundTime | null {
  const isOneDay = dayPhrase ? !dayPhrase.to : days !== null && isWholeDay(days)
  if (!partOfDay || !isOneDay || !days) return null
  const start = dayMinute(days.startDay, PART_HOURS[partOfDay.part] * 60)
  return { run: partOfDay, start, end: null, dayAt: null }
}

function hasMinute(point: Point): point is DayMinute {
  return point.minute !== null
}

type FoundWords = {
  span: WhenSpan
  dayPhrase: DatePhrase | undefined
  found: readonly (PhraseRange | null | undefined)[]
}

/** Only one event is created of a repeating one, so "every Monday" stays in its name. */
function withWords(text: string, { span, dayPhrase, found }: FoundWords): EventReading {
  const saysRepeat = dayPhrase?.repeat !== undefined
  const ranges = saysRepeat
    ? [dayPhrase.since, ...found.filter((one) => one?.start !== dayPhrase.start)]
    : found
  const runs = mergeRanges(
    text,
    ranges.filter((range) => range != null),
  )
  const phrase = runs.map(({ start, end }) => text.slice(start, end)).join(PHRASE_JOINER)
  return { span, runs, phrase, saysRepeat }
}

function daysOf({ from, to }: DatePhrase, startingSpan: WhenSpan | null): WhenSpan {
  // "Midnight on Friday" was read as the end of that day, which is 0:00 on Saturday.
  const day = from.minute === 0 ? shiftDay(from.day, -1) : from.day
  return startingSpan && !to ? moveToDay(startingSpan, day) : wholeDaySpan(day, to?.day)
}

function usualLength(startingSpan: WhenSpan | null): number {
  return startingSpan && !isWholeDay(startingSpan) ? lengthOf(startingSpan) : DEFAULT_LENGTH_MINUTES
}
