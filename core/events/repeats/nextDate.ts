import { DAY_MS, dayKeyInZone } from '../../dates/zones'
import { eventReadWindow, isEventOver } from '../eventDays'
import { expandSeries, type Occurrence, type OccurrenceRow, type Series } from './expandSeries'

/** Most series have a date soon, and few dates have to be counted for it. */
const STRETCHES = [40 * DAY_MS, 9 * 366 * DAY_MS]

/** The first date of a series that isn't over by `now`; null after the last one. */
export function nextDateOf<S extends Series, Row extends OccurrenceRow>(
  series: S,
  occurrenceRows: readonly Row[],
  { now, viewerZone }: { now: Date; viewerZone: string },
): Occurrence<S, Row> | null {
  const today = dayKeyInZone(now, viewerZone)
  // A whole day began at its midnight, and isn't over yet.
  const { from } = eventReadWindow(today, today, viewerZone)
  for (const stretch of STRETCHES) {
    const { occurrences } = expandSeries({
      series,
      occurrenceRows,
      from,
      to: new Date(now.getTime() + stretch).toISOString(),
      viewerZone,
    })
    const next = occurrences.find((date) => !isEventOver(date, { now, zone: viewerZone }))
    if (next) return next
  }
  return null
}
