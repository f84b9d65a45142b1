import { shiftDay } from '@fendles/core/dates/dayKeys'
import {
  type DayMinute,
  dayMinute,
  dayMinuteAt,
  MINUTES_PER_DAY,
} from '@fendles/core/dates/dayMinutes'
import {
  NOUN,
  PLURAL_NEXT_TO_TIME,
  UNTIL,
  WEEKDAY_NAMES,
} from '@fendles/core/dates/phrases/datePatterns'
import { readDaysAt } from '@fendles/core/dates/phrases/days/namedDays'
import { comingWeekday } from '@fendles/core/dates/phrases/days/weekdays'
import type { Point } from '@fendles/core/dates/phrases/phrasePoints'
import { blank, withoutQuantities } from '@fendles/core/dates/phrases/readableText'
import type { DatePhrase } from '@fendles/core/dates/phrases/readDatePhrases'
import { readClockAt } from '@fendles/core/dates/phrases/times/clockPhrase'
import {
  earliestByPart,
  minutesOf,
  type PartOfDay,
} from '@fendles/core/dates/phrases/times/usualHours'
import { readTypedDates } from '../readTypedDates'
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
import { findDurationPhrase } from './durationPhrases'
import { mergeRuns, overlaps, type PhraseRange } from './textRuns'

/** `runs` are the ranges of the words that say the time, and `phrase` is their text. */
export type EventReading = { span: WhenSpan; runs: PhraseRange[]; phrase: string }

type EventLineContext = {
  now: Date
  zone: string
  /** The event's time so far. Typing "Friday" changes only its day. */
  startingSpan?: WhenSpan | null
}

const PHRASE_JOINER = ' … '

// In "dinner tonight 7.30" the number is a time, in "tonight 7 friends" it isn't.
const PART_OF_DAY = new RegExp(
  `\\b(?:in the )?(?:to)?(?<part>morning|afternoon|evening|night)\\b(?: (?<hour>1[0-2]|[1-9])(?:[.:](?<minute>[0-5]\\d))?(?![\\w.:]| ${NOUN}))?`,
  'i',
)

const PART_HOURS: Record<PartOfDay, number> = {
  morning: 9,
  afternoon: 15,
  evening: 18,
  night: 20,
}

// In "Friday until midnight", midnight is the end of the event, not its start.
const UNTIL_AT_END = new RegExp(`(?<!\\w)${UNTIL}\\s$`, 'i')
const UNTIL_WORD = new RegExp(`(?<!\\w)${UNTIL}\\s`, 'gi')

const IS_WEEKDAY = new RegExp(`^${WEEKDAY_NAMES}\\b[^\\d]*$`, 'i')

const ANY_WEEKDAY = `${WEEKDAY_NAMES}(?:(?<=day)s)?`
const MORE_WEEKDAYS = `(?:(?:\\s?[/,&+]\\s?|\\s)(?:(?:and|&)\\s)?${ANY_WEEKDAY})`
const SEVERAL_WEEKDAYS = [
  `(?:every|each)\\s(?:other\\s|(?:second|2nd)\\s(?!\\w+\\s(?:of|in)\\s)|(?:[a-z\\d]+\\s)?weeks?\\s(?:on\\s)?)?${ANY_WEEKDAY}${MORE_WEEKDAYS}*`,
  `${ANY_WEEKDAY}${MORE_WEEKDAYS}+`,
  `${WEEKDAY_NAMES}${PLURAL_NEXT_TO_TIME}`,
].join('|')
// Phrases such as "every Monday", "Mondays 4pm" or "Monday and Wednesday". Only one event is
// created, on the first of these days, and the weekdays stay in its name.
const SEVERAL_DAYS = new RegExp(`\\b(?:${SEVERAL_WEEKDAYS})\\b`, 'gi')

const WEEKDAYS = new RegExp(WEEKDAY_NAMES, 'gi')
const DOTTED_NUMBER_AFTER_BLANK = /(?<=\|,? )\d\d?\.\d\d(?![\d.])/g

/** Finds the time of an event in the line that a person types. */
export function readEventPhrases(line: string, context: EventLineContext): EventReading | null {
  const weekdays = [...line.matchAll(SEVERAL_DAYS)].flatMap(([days]) => days.match(WEEKDAYS) ?? [])
  if (weekdays.length === 0) return readPhrases(line, context)

  const { now, zone, startingSpan } = context
  const present = dayMinuteAt(now, zone)
  const text = withoutLastDay(withoutSeveralDays(line), present.day)
  const readFrom = (from: string): EventReading => {
    const days = weekdays.map((weekday) => comingWeekday(weekday, from)).sort()
    const day = days[0] ?? from
    const span = startingSpan ? moveToDay(startingSpan, day) : wholeDaySpan(day)
    const phrases = readPhrases(text, { now, zone, startingSpan: span })
    return phrases ?? { span, runs: [], phrase: '' }
  }
  const reading = readFrom(startingSpan?.startDay ?? present.day)
  return hasBegunToday(reading.span, present) ? readFrom(shiftDay(present.day, 1)) : reading
}

/** Writes "19.30" after "every Thursday" as "19:30", because it only counts as a time next to a day. */
function withoutSeveralDays(line: string): string {
  return withoutQuantities(line)
    .replace(SEVERAL_DAYS, blank)
    .replace(DOTTED_NUMBER_AFTER_BLANK, (number) =>
      readClockAt(number, 0, true) ? number.replace('.', ':') : number,
    )
}

/** Blanks "until 26 March" after "every Thursday", so that it isn't read as the event's day. */
function withoutLastDay(text: string, today: string): string {
  for (const { 0: until, index } of text.matchAll(UNTIL_WORD)) {
    const lastDay = readDaysAt(text, index + until.length, today, {})
    if (!lastDay?.days) continue
    return text.slice(0, index) + blank(text.slice(index, lastDay.end)) + text.slice(lastDay.end)
  }
  return text
}

function hasBegunToday({ startDay, startMinute }: WhenSpan, present: DayMinute): boolean {
  return startDay === present.day && startMinute !== null && startMinute <= present.minute
}

function readPhrases(text: string, context: EventLineContext): EventReading | null {
  const { now, zone, startingSpan = null } = context
  const present = dayMinuteAt(now, zone)
  const day = startingSpan?.startDay
  const phrases = readTypedDates(text, { now, zone, day, saysWhen: true }).filter(
    ({ start, end }) => !/\bago$/i.test(text.slice(start, end)),
  )
  const dayPhrase = phrases.find(({ hasDay }) => hasDay)
  const untilDay = dayPhrase && lastDayIn(text, dayPhrase, day ?? present.day)
  if (untilDay) return readingOf(text, untilDay.span, [untilDay.run])
  const days = dayPhrase ? daysOf(dayPhrase, startingSpan) : startingSpan
  const duration = findLength(text, phrases)
  const length = Math.max(duration?.minutes ?? usualLength(startingSpan), MIN_LENGTH_MINUTES)

  const time = findTime(text, phrases) ?? findPartOfDay(text, dayPhrase, days)
  if (time) {
    const { start, end } = time
    const lastDay =
      days && isWholeDay(days) && days.startDay === start.day ? days.endDay : start.day
    if (end) {
      const lastEnd = end.day < lastDay ? { ...end, day: lastDay } : end
      return readingOf(text, spanBetween(start, lastEnd), [dayPhrase, time.run])
    }
    const span = spanBetween(start, { day: lastDay, minute: start.minute + length })
    const isNextWeek = hasBegunToday(span, present) && dayPhrase && isWeekday(text, dayPhrase)
    const nextSpan = isNextWeek ? moveToDay(span, shiftDay(span.startDay, 7)) : span
    return readingOf(text, nextSpan, [dayPhrase, time.run, duration])
  }
  if (days && !isWholeDay(days)) {
    const end = findEnd(text, phrases, days)
    if (end) return readingOf(text, end.span, [dayPhrase, end.run])
    if (duration) {
      const span = timedSpan(days.startDay, days.startMinute, length)
      return readingOf(text, span, [dayPhrase, duration])
    }
  }
  return dayPhrase && days ? readingOf(text, days, [dayPhrase]) : null
}

type FoundEnd = { run: PhraseRange; span: WhenSpan }

/** In "holiday until 6 January", the date is the last day. The event begins on `firstDay`. */
function lastDayIn(text: string, phrase: DatePhrase, firstDay: string): FoundEnd | null {
  const run = withUntil(text, phrase)
  if (!run || phrase.to || hasMinute(phrase.from)) return null
  const { day } = phrase.from
  const lastDay = day < firstDay && isWeekday(text, phrase) ? shiftDay(day, 7) : day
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

function withUntil(text: string, { start, end }: PhraseRange): PhraseRange | null {
  const [until] = UNTIL_AT_END.exec(text.slice(Math.max(0, start - 7), start)) ?? []
  return until === undefined ? null : { start: start - until.length, end }
}

function isWeekday(text: string, { start, end }: PhraseRange): boolean {
  return IS_WEEKDAY.test(text.slice(start, end))
}

type FoundTime = { run: PhraseRange; start: DayMinute; end: DayMinute | null }

function findTime(text: string, phrases: readonly DatePhrase[]): FoundTime | null {
  for (const { start, end, from, to } of phrases) {
    if (!hasMinute(from) || withUntil(text, { start, end })) continue
    return { run: { start, end }, start: from, end: to && hasMinute(to) ? to : null }
  }
  return null
}

/** Reads words such as "night" in "movie night Friday", but only if the event's day is known. */
function findPartOfDay(
  text: string,
  dayPhrase: DatePhrase | undefined,
  days: WhenSpan | null,
): FoundTime | null {
  const isOneDay = dayPhrase ? !dayPhrase.to : days !== null && isWholeDay(days)
  const match = isOneDay && days ? PART_OF_DAY.exec(text) : null
  if (!days || !match?.groups) return null
  const { hour, minute = 0 } = match.groups
  const part = match.groups.part?.toLowerCase() as PartOfDay
  const clock = { minute: (Number(hour) % 12) * 60 + Number(minute), isExact: false }
  const [start] = hour
    ? minutesOf({ first: clock, second: null, needs: 'nothing' }, earliestByPart(part))
    : [PART_HOURS[part] * 60]
  const run = { start: match.index, end: match.index + match[0].length }
  return { run, start: dayMinute(days.startDay, start), end: null }
}

function hasMinute(point: Point): point is DayMinute {
  return point.minute !== null
}

function readingOf(
  text: string,
  span: WhenSpan,
  found: readonly (PhraseRange | null | undefined)[],
): EventReading {
  const runs = mergeRuns(
    text,
    found.filter((run) => run != null),
  )
  const phrase = runs.map(({ start, end }) => text.slice(start, end)).join(PHRASE_JOINER)
  return { span, runs, phrase }
}

function daysOf({ from, to }: DatePhrase, startingSpan: WhenSpan | null): WhenSpan {
  return startingSpan && !to ? moveToDay(startingSpan, from.day) : wholeDaySpan(from.day, to?.day)
}

/** Ignores the "2 hours" in "2 hours from now", which isn't a duration. */
function findLength(text: string, phrases: readonly PhraseRange[]) {
  const duration = findDurationPhrase(text)
  return duration && !phrases.some((phrase) => overlaps(phrase, duration)) ? duration : null
}

function usualLength(startingSpan: WhenSpan | null): number {
  return startingSpan && !isWholeDay(startingSpan) ? lengthOf(startingSpan) : DEFAULT_LENGTH_MINUTES
}
