import { dayMinuteAt, instantOfDayMinute } from '@fendles/core/dates/dayMinutes'
import type { EventFields } from '@fendles/core/events/eventFields'
import type { EventTimes } from '@fendles/core/events/eventTimes'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { SeriesMoveRefusal } from '@fendles/core/events/repeats/seriesMove'
import { EventRuleError } from './eventRuleError'

type OccurrenceMove = {
  /** The times that the repeat rule gives the occurrence. Null if the series no longer has it. */
  planned: EventTimes | null
  current: EventTimes
  wanted: EventTimes
}

/** Calculates the new times of a series after one of its occurrences was given a new time. */
export async function seriesTimesAfter(
  series: EventFields,
  { planned, current, wanted }: OccurrenceMove,
): Promise<EventTimes> {
  const { seriesMoveRefusal, shiftedSeriesTimes } = await loadRepeatEngine()
  const [from, to] = planned
    ? [planned, withChangedParts({ planned, current, wanted }, series.timezone ?? 'UTC')]
    : [current, wanted]
  const times = shiftedSeriesTimes(series, from, to)
  if (times === null) throw new EventRuleError(NO_SUCH_DAY)
  const refusal = seriesMoveRefusal(series, times)
  if (refusal) throw new EventRuleError(MOVE_REFUSALS[refusal])
  return times
}

const NO_SUCH_DAY =
  'The month in which this repeat begins does not have that day, so it cannot be moved from one date. Change a single date instead.'

const MOVE_REFUSALS: Record<SeriesMoveRefusal, string> = {
  repeat_has_end:
    'This repeat ends on a set date, so it cannot be moved from one date. Change a single date instead.',
  repeat_has_own_days:
    'This repeat names its own days, so it cannot be moved to another day from one date. Change a single date instead.',
  repeat_has_dates:
    'This repeat has dates taken out or added, so it cannot be moved from one date. Change a single date instead.',
}

/**
 * The planned times, with the day, hour and length that the person has just changed. An occurrence that was moved on its
 * own before may have others, which don't concern the series.
 */
function withChangedParts(
  { planned, current, wanted }: OccurrenceMove & { planned: EventTimes },
  zone: string,
): EventTimes {
  const zoneOf = ({ allDay, timezone }: EventTimes) => (allDay && timezone) || zone
  const startOf = (times: EventTimes) =>
    times.startsAt === null ? null : dayMinuteAt(times.startsAt, zoneOf(times))
  const [rule, before, after] = [startOf(planned), startOf(current), startOf(wanted)]
  if (!rule || !before || !after) return wanted
  const isSameKind = current.allDay === wanted.allDay
  const day = after.day === before.day ? rule.day : after.day
  const minute = isSameKind && after.minute === before.minute ? rule.minute : after.minute
  const isSameLength = isSameKind && lengthOf(wanted) === lengthOf(current)
  const length = lengthOf(isSameLength ? planned : wanted)
  const { allDay, timezone } = isSameKind ? planned : wanted
  const start = instantOfDayMinute({ day, minute }, zoneOf({ ...planned, allDay, timezone }))
  return {
    startsAt: new Date(start).toISOString(),
    endsAt: length === null ? null : new Date(start + length).toISOString(),
    allDay,
    timezone,
  }
}

function lengthOf({ startsAt, endsAt }: EventTimes): number | null {
  return startsAt === null || endsAt === null ? null : Date.parse(endsAt) - Date.parse(startsAt)
}
