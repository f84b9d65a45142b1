import { convertToEventZone } from './convertToEventZone'
import { createEventDatesCache } from './eventDatesCache'
import { eventDatesInRange } from './eventDatesInRange'
import { expandSeries } from './expandSeries'
import { floatingTimesOf } from './floatingTimes'
import { measureRepeatEngine } from './measureRepeatEngine'
import { nextDateOf } from './nextDate'
import { occurrenceId } from './occurrenceId'
import { originalStartOf } from './originalStart'
import { parseRepeat } from './parseRepeat'
import { repeatText } from './repeatText'
import { shiftOccurrences } from './seriesChange'
import { dateCatchingUp, datesAfterSeriesChange, repeatEndOf } from './seriesFollowers'
import { seriesMoveRefusal, shiftedSeriesTimes } from './seriesMove'

/** Only loaded when needed, through `loadRepeatEngine`. */
export const repeatEngine = {
  createEventDatesCache,
  dateCatchingUp,
  datesAfterSeriesChange,
  eventDatesInRange,
  expandSeries,
  floatingTimesOf,
  measureRepeatEngine,
  nextDateOf,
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
