import { DAY_MS } from '../../dates/zones'
import type { EventTimes } from '../eventTimes'
import { planOf, type RepeatPlan, wallDates } from './repeatPlan'
import { dateInstants, frameOf } from './seriesFrame'
import { utcText } from './wallTime'

/**
 * When the last occurrence of a series ends. Null if the series never ends or its end is unknown.
 * Queries use this to skip series that are over.
 */
export function computeRepeatUntil(
  series: EventTimes & { repeatRule: string | null },
): string | null {
  const frame = frameOf(series)
  const last = frame && lastWallDate(planOf(frame, series.repeatRule))
  if (frame === null || last === null) return null
  const { start, end } = dateInstants(frame, last, 'UTC')
  // In some time zones, a floating date happens up to a day later.
  return utcText((end ?? start) + (frame.zone === null ? DAY_MS : 0))
}

function lastWallDate(plan: RepeatPlan): number | null {
  if (plan.reason !== null) return null
  let latest = Math.max(plan.startWall, ...plan.added)
  for (const { end } of plan.rules) {
    if (end.kind !== 'at') return null
    latest = Math.max(latest, end.wall)
  }
  const earliest = Math.min(plan.startWall, ...plan.added)
  let to = latest + 1
  for (let span = DAY_MS; to > earliest; span *= 2) {
    const dates = wallDates(plan, to - span, to)
    if (dates === null) return null
    const last = dates.at(-1)
    if (last !== undefined) return last
    to -= span
  }
  return null
}
