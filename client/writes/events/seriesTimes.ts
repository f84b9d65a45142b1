import type { EventFields } from '@fendles/core/events/eventFields'
import { type EventTimes, isSameSpan } from '@fendles/core/events/eventTimes'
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
  // If only the length changes, the series keeps its start, even if this occurrence was moved.
  const isSameStart = isSameSpan({ ...wanted, endsAt: null }, { ...current, endsAt: null })
  const [from, to] =
    planned && isSameStart ? [planned, withLengthOf(planned, wanted)] : [current, wanted]
  const times = shiftedSeriesTimes(series, from, to, 'UTC')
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

function withLengthOf(times: EventTimes, { startsAt, endsAt }: EventTimes): EventTimes {
  if (times.startsAt === null || startsAt === null || endsAt === null)
    return { ...times, endsAt: null }
  const end = Date.parse(times.startsAt) + Date.parse(endsAt) - Date.parse(startsAt)
  return { ...times, endsAt: new Date(end).toISOString() }
}
