import type { Moment } from '@fendles/app/base/dates/useMoment'
import { useLatest } from '@fendles/app/base/library/useLatest'
import { useRead } from '@fendles/app/base/library/useRead'
import { useRepeatEngine } from '@fendles/app/parts/events/useRepeatEngine'
import { eventDateRowsRead, eventSeriesInWindowRead } from '@fendles/client/reads/events/eventReads'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { eventReadWindow } from '@fendles/core/events/eventDays'
import { type NextDates, nextDates } from './eventDates'

const NONE: NextDates = new Map()

/** Null while the dates are loading. */
export function useNextDates(isNeeded: boolean, moment: Moment): NextDates | null {
  const { now, zone } = moment
  const today = dayKeyInZone(now, zone)
  // Include series that end today.
  const { from } = eventReadWindow(today, today, zone)
  // Series that begin after `now` are left out, because their next date is their first.
  const window = { from, to: now.toISOString() }
  const seriesRead = useRead(isNeeded ? eventSeriesInWindowRead(window) : null)
  // The read changes at midnight. Keep the previous result until the new one has loaded.
  const series = useLatest(seriesRead)
  const seriesIds = series.map(({ id }) => id)
  const datesRead = useRead(series.length > 0 ? eventDateRowsRead(seriesIds) : null)
  const { engine, isError } = useRepeatEngine(series.length > 0)
  // If the dates can't be computed, show the list without them. Repeating events are then sorted by their first date.
  if (!isNeeded || isError || seriesRead.isError || datesRead.isError) return NONE
  if (series.length === 0) return seriesRead.isFetched ? NONE : null
  return engine && datesRead.isFetched
    ? nextDates(engine, { series, dates: datesRead.data }, moment)
    : null
}
