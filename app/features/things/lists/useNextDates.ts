import type { Moment } from '@fendles/app/base/dates/useMoment'
import { useLatest } from '@fendles/app/base/library/useLatest'
import { useRead } from '@fendles/app/base/library/useRead'
import { useRepeatEngine } from '@fendles/app/parts/events/useRepeatEngine'
import { eventDateRowsRead, eventSeriesInWindowRead } from '@fendles/client/reads/events/eventReads'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { eventReadWindow } from '@fendles/core/events/eventDays'
import { type NextDates, nextDates } from './eventDates'

const NONE: NextDates = new Map()

/** When each event that repeats happens next; null until that can be worked out. */
export function useNextDates(isNeeded: boolean, moment: Moment): NextDates | null {
  const { now, zone } = moment
  const today = dayKeyInZone(now, zone)
  // The last date of a series can be today.
  const { from } = eventReadWindow(today, today, zone)
  const window = { from, to: now.toISOString() }
  const seriesRead = useRead(isNeeded ? eventSeriesInWindowRead(window) : null)
  // At midnight they are read anew.
  const series = useLatest(seriesRead)
  const seriesIds = series.map(({ id }) => id)
  const datesRead = useRead(series.length > 0 ? eventDateRowsRead(seriesIds) : null)
  const { engine, isError } = useRepeatEngine(series.length > 0)
  // A list in another order is better than none.
  if (!isNeeded || isError || seriesRead.isError || datesRead.isError) return NONE
  if (series.length === 0) return seriesRead.isFetched ? NONE : null
  return engine && datesRead.isFetched
    ? nextDates(engine, { series, dates: datesRead.data }, moment)
    : null
}
