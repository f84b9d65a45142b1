import { createEventDatesCache } from './eventDatesCache'
import { eventDatesInRange } from './eventDatesInRange'
import { expandSeries } from './expandSeries'
import { floatingTimesOf } from './floatingTimes'
import { measureRepeatEngine } from './measureRepeatEngine'
import { occurrenceId, occurrenceIdAvoiding } from './occurrenceId'
import { originalStartOf } from './originalStart'
import { parseRepeat } from './parseRepeat'
import { repeatText } from './repeatText'
import { repeatUntil } from './repeatUntil'
import { seriesChange, shiftOccurrences } from './seriesChange'
import { seriesMoveRefusal, shiftedSeriesTimes } from './seriesMove'

/** What events that repeat need. Most libraries have few, so it is loaded on first need. */
export const repeatEngine = {
  createEventDatesCache,
  eventDatesInRange,
  expandSeries,
  floatingTimesOf,
  measureRepeatEngine,
  occurrenceId,
  occurrenceIdAvoiding,
  originalStartOf,
  parseRepeat,
  repeatText,
  repeatUntil,
  seriesChange,
  seriesMoveRefusal,
  shiftOccurrences,
  shiftedSeriesTimes,
}
