import { DAY_MS, dayKeyInZone } from '../../dates/zones'
import { eventReadWindow, isEventOver } from '../eventDays'
import { expandSeries, type Occurrence, type OccurrenceRow, type Series } from './expandSeries'

/** Most series have an occurrence soon, so the longer range is rarely searched. */
const SEARCH_RANGES_MS = [40 * DAY_MS, 9 * 366 * DAY_MS]

/** The occurrence going on now, or else the next one. Null if none follows within nine years. */
export function currentOrNextOccurrence<S extends Series, Row extends OccurrenceRow>(
  series: S,
  occurrenceRows: readonly Row[],
  { now, viewerZone }: { now: Date; viewerZone: string },
): Occurrence<S, Row> | null {
  const today = dayKeyInZone(now, viewerZone)
  // Searching from `now` would miss today's all-day occurrence if it has no end time.
  const { from } = eventReadWindow(today, today, viewerZone)
  for (const searchRange of SEARCH_RANGES_MS) {
    const { occurrences } = expandSeries({
      series,
      occurrenceRows,
      from,
      to: new Date(now.getTime() + searchRange).toISOString(),
      viewerZone,
    })
    const next = occurrences.find(
      (occurrence) => !isEventOver(occurrence, { now, zone: viewerZone }),
    )
    if (next) return next
  }
  return null
}
