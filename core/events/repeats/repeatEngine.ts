import { eventWhenOf } from '../eventDays'
import { type EventTimes, eventTimesOf } from '../eventTimes'
import { currentOrNextOccurrence } from './currentOrNextOccurrence'
import { expandSeries, type Series } from './expandSeries'
import { floatingTimesOf } from './floatingTimes'
import { createOccurrenceCache } from './occurrenceCache'
import { occurrenceId } from './occurrenceId'
import { occurrencesInRange } from './occurrencesInRange'
import { originalStartOf } from './originalStart'
import { parseRepeat } from './parseRepeat'
import { repeatText } from './repeatText'
import { shiftOccurrences } from './seriesChange'
import { catchUpWithSeries, occurrencesAfterSeriesChange, repeatEndOf } from './seriesFollowers'
import { isFloating } from './seriesFrame'
import { seriesMoveRefusal, shiftedSeriesTimes } from './seriesMove'

/** Only loaded when needed, through `loadRepeatEngine`. */
export const repeatEngine = {
  createOccurrenceCache,
  catchUpWithSeries,
  occurrencesAfterSeriesChange,
  occurrencesInRange,
  expandSeries,
  floatingTimesOf,
  measureRepeatEngine,
  currentOrNextOccurrence,
  occurrenceId,
  originalStartOf,
  parseRepeat,
  repeatEndOf,
  repeatText,
  seriesMoveRefusal,
  shiftOccurrences,
  shiftedSeriesTimes,
  convertToEventZone,
}

/**
 * Converts times that a person entered in their own time zone to the time zone of the event. A floating event, which
 * happens at the same clock time everywhere, gets clock times without a zone.
 */
function convertToEventZone(event: EventTimes, stated: EventTimes): EventTimes {
  const { timezone } = stated
  if (timezone === null) return stated
  if (stated.allDay) {
    const days = eventWhenOf(stated)
    return (days && eventTimesOf(days, event.timezone ?? timezone)) ?? stated
  }
  if (isFloating(event)) return floatingTimesOf(stated, timezone)
  return { ...stated, timezone: event.timezone }
}

const MONTH = { from: '2027-02-01T00:00:00.000Z', to: '2027-03-01T00:00:00.000Z' }
const YEAR = { from: '2027-01-01T00:00:00.000Z', to: '2028-01-01T00:00:00.000Z' }

/**
 * Measures how long it takes to find all occurrences in a month and in a year. Measures each twice,
 * because the first time fills the caches. `clock` returns milliseconds.
 */
function measureRepeatEngine(
  seriesList: readonly Series[],
  clock: () => number,
  viewerZone = 'America/New_York',
) {
  const measure = (stretch: typeof MONTH) => {
    const begin = clock()
    let count = 0
    for (const series of seriesList) {
      const { occurrences } = expandSeries({ series, occurrenceRows: [], ...stretch, viewerZone })
      count += occurrences.length
    }
    return { count, time: clock() - begin }
  }
  const [monthFirst, monthAgain] = [measure(MONTH), measure(MONTH)]
  const [yearFirst, yearAgain] = [measure(YEAR), measure(YEAR)]
  return {
    series: seriesList.length,
    monthFirst: monthFirst.time,
    monthAgain: monthAgain.time,
    yearFirst: yearFirst.time,
    yearAgain: yearAgain.time,
    monthDates: monthFirst.count,
    yearDates: yearFirst.count,
  }
}
