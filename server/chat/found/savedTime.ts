import { monthKeyOfDay, shiftMonth, yearOfMonth } from '@fendles/core/dates/dayKeys'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { NUMBERS, WEEKDAY_NAMES } from '@fendles/core/dates/phrases/datePatterns'
import { distanceOf, shiftBy } from '@fendles/core/dates/phrases/days/distances'
import { readDatePhrases } from '@fendles/core/dates/phrases/readDatePhrases'
import { timeBound } from '@fendles/core/dates/rowTime'
import {
  DAY_MS,
  dayKeyInZone,
  type UtcRange,
  zonedDayRangeForInstant,
  zonedDayRangeUtc,
  zonedMonthRangeUtc,
  zonedWeekRangeForInstant,
  zonedYearRangeUtc,
} from '@fendles/core/dates/zones'
import type { NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
import type { PersonClock } from '../../people/personClock'
import { shownNotesStatement } from '../../search/searchFilter'
import type { Turn } from '../turns'
import { NO_TYPED_TASK_SQL } from './findAskedFendle'
import { findRelevantWords } from './findRelevantWords'
import { newestFirst } from './newestFirst'

type SavedTime = UtcRange & {
  /** The period in the person's words: "last week". */
  period: string
  /** The question without the period. */
  rest: string
}

/** A period and its position in the question. */
type FoundPeriod = UtcRange & { from: number; to: number }

const AMOUNT = `\\d{1,3}|few|couple of|${NUMBERS.join('|')}`
// "Friday last week" is a day, not a period.
const PERIOD = new RegExp(
  `(?<!\\b${WEEKDAY_NAMES} )\\b(?:(this|last) (week|month|year)|(?:last|past) (?:(${AMOUNT}) )?(day|week|month|year)s?)\\b`,
  'i',
)
const WORD_BEFORE = /\b(?:between|in|on|over|since)(?: the)? $/i
const SINCE = /\bsince\b/i
/** "What did I keep in December?", but not "How do I keep tomatoes in December?" */
const SAVING =
  /\b(?:added|captured|kept|note[ds]?|saved|written|wrote|did\b.{0,60}\b(?:add|capture|keep|save|write))\b/i
/** With these words, a day may be in the future: "What did I write about the party on Saturday?" */
const MAY_BE_TO_COME = /\b(?:about|after|before|for|says?|until|when)\b/i

/**
 * Finds the period when the wanted notes were saved: "What did I save last week?" or "Yesterday?"
 * Returns null if the period is about something else: "Where did we eat last week?"
 */
export function savedTimeIn(question: string, clock: PersonClock): SavedTime | null {
  const found = periodIn(question, clock) ?? dayIn(question, clock)
  if (!found) return null
  const [before = ''] = WORD_BEFORE.exec(question.slice(0, found.from)) ?? []
  const from = found.from - before.length
  const rest = `${question.slice(0, from)} ${question.slice(found.to)}`
  if (!SAVING.test(rest) && findRelevantWords(rest).length > 0) return null
  const today = zonedDayRangeForInstant(clock.now, clock.zone)
  const { end } = SINCE.test(before) ? today : found
  return { start: found.start, end, period: question.slice(from, found.to), rest }
}

function periodIn(question: string, { now, zone }: PersonClock): FoundPeriod | null {
  const match = PERIOD.exec(question)
  if (!match) return null
  const [words, which, calendarUnit, amount = 'a', unit] = match
  const range = { from: match.index, to: match.index + words.length }
  const today = dayKeyInZone(now, zone)
  const back = which?.toLowerCase() === 'last' ? 1 : 0
  switch (calendarUnit?.toLowerCase()) {
    case 'week':
      return { ...range, ...zonedWeekRangeForInstant(now.getTime() - back * 7 * DAY_MS, zone) }
    case 'month':
      return { ...range, ...zonedMonthRangeUtc(shiftMonth(monthKeyOfDay(today), -back), zone) }
    case 'year':
      return { ...range, ...zonedYearRangeUtc(yearOfMonth(today) - back, zone) }
  }
  const distance = distanceOf({ amount, unit })
  if (!distance) return null
  return { ...range, ...timeOfDays({ from: shiftBy(today, distance, -1), to: today }, zone) }
}

function dayIn(question: string, clock: PersonClock): FoundPeriod | null {
  const today = dayKeyInZone(clock.now, clock.zone)
  const isPast = SINCE.test(question) || (SAVING.test(question) && !MAY_BE_TO_COME.test(question))
  const phrase = readDatePhrases(question, { ...clock, isPast }).find(
    ({ hasDay, from }) => hasDay && from.day <= today,
  )
  if (!phrase) return null
  const { start, end, from, to } = phrase
  return {
    from: start,
    to: end,
    ...timeOfDays({ from: from.day, to: to?.day ?? from.day }, clock.zone),
  }
}

export function timeOfDays(days: DayRange, zone: string): UtcRange {
  return {
    start: zonedDayRangeUtc(days.from, zone).start,
    end: zonedDayRangeUtc(days.to, zone).end,
  }
}

export function savedWithin(turn: Turn, { start, end }: UtcRange): Turn {
  const filters = { ...turn.question.filters, saved_after: start, saved_before: end }
  return { ...turn, question: { ...turn.question, filters } }
}

export function notesSavedIn({ rows, question }: Turn, { start, end }: UtcRange): NoteId[] {
  const saved = Sql`"created_at" >= ? AND "created_at" < ? AND ${NO_TYPED_TASK_SQL}`
  const ids = rows.idsWhere(notes, saved, timeBound(start), timeBound(end))
  const { sql, params } = shownNotesStatement(question.filters ?? {})
  const shown = rows.db.prepare(sql).all(rows.account, JSON.stringify(ids), ...params)
  return newestFirst(
    rows,
    shown.map(({ id }) => String(id)),
  )
}
