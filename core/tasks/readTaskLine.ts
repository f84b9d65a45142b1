import { clockTime, dayMinuteAt } from '../dates/dayMinutes'
import { isDeadline } from '../dates/phrases/datePatterns'
import type { Repeat } from '../dates/phrases/days/repeat'
import { pointInZone } from '../dates/phrases/phrasePoints'
import { mergeRanges, type PhraseRange } from '../dates/phrases/phraseRanges'
import { withTimeOf } from '../dates/phrases/readDatePhrases'
import { type LineContext, readTypedLine } from '../dates/phrases/readTypedLine'
import { WEEKDAYS } from '../events/repeats/repeatRule'
import { at } from '../values/at'
import type { TaskDay } from './taskDay'
import { formatRecurrence, parseRecurrence } from './taskRepeat'

/** When a typed task is due. */
export type TypedSchedule = {
  day: TaskDay & { dueOn: string }
  /** The rule by which the task repeats. Null if it doesn't, or can't as it is written. */
  recurrence: string | null
  /** Whether the text says that the task repeats. */
  saysRepeat: boolean
  /** The words that say all this. */
  words: PhraseRange[]
}

export function readTaskLine(line: string, context: LineContext): TypedSchedule | null {
  const { now, zone } = context
  const today = dayMinuteAt(now, zone).day
  // Next to a day, "10-12" is a time. The default day isn't such a day: "Inspect plots 10-12".
  const clear = readTypedLine(line, { ...context, day: undefined }).phrases
  const phrases = readTypedLine(line, context).phrases.filter(
    ({ start, from, to }) =>
      clear.some((phrase) => phrase.start === start) &&
      // "Fix the bug from yesterday" isn't due yesterday.
      pointInZone(to ?? from, zone).day >= today,
  )
  // "Order a cake for Saturday by Thursday" is due on Thursday.
  const day =
    phrases.find(({ repeat }) => repeat) ??
    phrases.find(({ start, hasDay }) => hasDay && isDeadline(line, start)) ??
    phrases.find(({ hasDay }) => hasDay) ??
    phrases[0]
  if (!day) return null
  const time = withTimeOf(day, phrases)
  const { from } = time
  const hasBegun = pointInZone(from, zone).day < today
  const dueTime = from.minute === null ? null : clockTime(from.minute)
  return {
    // "Water Ana's plants 28 Dec - 3 Jan", typed on 1 January, isn't overdue.
    day: { dueOn: hasBegun ? today : from.day, dueTime, dueZone: from.zone ?? null },
    recurrence: day.repeat ? ruleOfRepeat(day.repeat) : null,
    saysRepeat: day.repeat !== undefined,
    words: mergeRanges(
      line,
      [day, day.since, time].filter((range) => range !== undefined),
    ),
  }
}

const FREQUENCIES = { day: 'DAILY', week: 'WEEKLY', month: 'MONTHLY', year: 'MONTHLY' } as const

/**
 * The rule for a repeat that somebody typed. Null if a task can't repeat exactly like that, as in "the first Monday of
 * every month".
 */
function ruleOfRepeat(repeat: Repeat): string | null {
  const { unit, interval, weekdays, dates, nth, isComplete } = repeat
  if (!isComplete || nth !== null || dates.length > 1) return null
  const rule = formatRecurrence({
    freq: FREQUENCIES[unit],
    interval: unit === 'year' ? 12 * interval : interval,
    byDay: weekdays.map((day) => at(WEEKDAYS, day)),
    byMonthDay: dates[0] ?? null,
    from: null,
  })
  return parseRecurrence(rule) && rule
}
