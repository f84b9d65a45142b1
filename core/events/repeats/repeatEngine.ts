import { convertToEventZone } from './convertToEventZone'
import { currentOrNextOccurrence } from './currentOrNextOccurrence'
import { expandSeries } from './expandSeries'
import { floatingTimesOf } from './floatingTimes'
import { measureRepeatEngine } from './measureRepeatEngine'
import { createOccurrenceCache } from './occurrenceCache'
import { occurrenceId } from './occurrenceId'
import { occurrencesInRange } from './occurrencesInRange'
import { originalStartOf } from './originalStart'
import { parseRepeat } from './parseRepeat'
import { repeatText } from './repeatText'
import { shiftOccurrences } from './seriesChange'
import { catchUpWithSeries, occurrencesAfterSeriesChange, repeatEndOf } from './seriesFollowers'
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
