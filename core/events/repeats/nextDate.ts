import { DAY_MS, dayKeyInZone } from '../../dates/zones'
import { eventReadWindow, isEventOver } from '../eventDays'
import { expandSeries, type Occurrence, type OccurrenceRow, type Series } from './expandSeries'

/** Most series have a date soon, so the short range is usually enough. */
const SEARCH_RANGES_MS = [40 * DAY_MS, 9 * 366 * DAY_MS]

/** The date that is going on, or else the next one. Null if the series has none in the next nine years. */
export function nextDateOf<S extends Series, Row extends OccurrenceRow>(
  series: S,
  occurrenceRows: readonly Row[],
  { now, viewerZone }: { now: Date; viewerZone: string },
): Occurrence<S, Row> | null {
  const today = dayKeyInZone(now, viewerZone)
  // Includes all-day events that began at midnight and are still going on.
  const { from } = eventReadWindow(today, today, viewerZone)
  for (const searchRange of SEARCH_RANGES_MS) {
    const { occurrences } = expandSeries({
      series,
      occurrenceRows,
      from,
      to: new Date(now.getTime() + searchRange).toISOString(),
      viewerZone,
    })
    const next = occurrences.find((date) => !isEventOver(date, { now, zone: viewerZone }))
    if (next) return next
  }
  return null
}
