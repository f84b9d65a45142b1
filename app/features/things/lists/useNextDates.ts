import { eventDateRowsRead, eventSeriesInWindowRead } from '@fendles/client/reads/eventReads'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import { useQuery } from '@tanstack/react-query'
import type { Moment } from '../../../base/dates/useMoment'
import { useRead } from '../../../base/library/useRead'
import { type NextDates, nextDates } from './eventDates'

const NONE: NextDates = new Map()

/** When each event that repeats happens next; null until that can be worked out. */
export function useNextDates(isNeeded: boolean, moment: Moment): NextDates | null {
  const from = moment.now.toISOString()
  const { data: series } = useRead(isNeeded ? eventSeriesInWindowRead({ from, to: from }) : null)
  const seriesIds = series.map(({ id }) => id)
  const { data: dates } = useRead(series.length > 0 ? eventDateRowsRead(seriesIds) : null)
  const { data: engine } = useQuery({
    queryKey: ['repeat-engine'],
    queryFn: loadRepeatEngine,
    staleTime: Number.POSITIVE_INFINITY,
    enabled: series.length > 0,
  })
  if (series.length === 0) return NONE
  return engine ? nextDates(engine, { series, dates }, moment) : null
}
