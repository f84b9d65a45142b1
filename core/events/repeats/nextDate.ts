import { DAY_MS } from '../../dates/zones'
import { expandSeries, type Occurrence, type OccurrenceRow, type Series } from './expandSeries'

/** Most series have a date soon, and few dates have to be counted for it. */
const STRETCHES = [40 * DAY_MS, 9 * 366 * DAY_MS]

/** The first date of a series that isn't over by `now`; null after the last one. */
export function nextDateOf<S extends Series, Row extends OccurrenceRow>(
  series: S,
  occurrenceRows: readonly Row[],
  { now, viewerZone }: { now: Date; viewerZone: string },
): Occurrence<S, Row> | null {
  for (const stretch of STRETCHES) {
    const { occurrences } = expandSeries({
      series,
      occurrenceRows,
      from: now.toISOString(),
      to: new Date(now.getTime() + stretch).toISOString(),
      viewerZone,
    })
    const [next] = occurrences
    if (next) return next
  }
  return null
}
