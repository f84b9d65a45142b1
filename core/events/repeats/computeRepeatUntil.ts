import { DAY_MS } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import { occurrencesOfPlan, planOf, type RepeatPlan } from './repeatPlan'
import { frameOf, occurrenceInstants } from './seriesFrame'
import { utcText } from './wallTime'

/**
 * When the last occurrence of a series ends. Null if the series never ends or its end is unknown.
 * Queries use this to skip series that are over.
 */
export function computeRepeatUntil(
  series: EventTimes & { repeatRule: string | null },
): string | null {
  const frame = frameOf(series)
  const last = frame && lastOccurrence(planOf(frame, series.repeatRule))
  if (frame === null || last === null) return null
  const { start, end } = occurrenceInstants(frame, last, 'UTC')
  // Without a time zone, events follow the local clock, which can be hours behind UTC.
  return utcText((end ?? start) + (frame.zone === null ? DAY_MS : 0))
}

function lastOccurrence(plan: RepeatPlan): number | null {
  if (plan.reason !== null) return null
  let latest = Math.max(plan.startWall, ...plan.added)
  for (const { end } of plan.rules) {
    if (end.kind !== 'at') return null
    latest = Math.max(latest, end.wall)
  }
  const earliest = Math.min(plan.startWall, ...plan.added)
  let to = latest + 1
  for (let span = DAY_MS; to > earliest; span *= 2) {
    const walls = occurrencesOfPlan(plan, to - span, to)
    if (walls === null) return null
    const last = walls.at(-1)
    if (last !== undefined) return last
    to -= span
  }
  return null
}
