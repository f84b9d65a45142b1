import { createEventDatesCache } from './eventDatesCache'
import { eventDatesInRange } from './eventDatesInRange'
import { expandSeries } from './expandSeries'
import { floatingTimesOf } from './floatingTimes'
import { measureRepeatEngine } from './measureRepeatEngine'
import { occurrenceId, occurrenceIdAvoiding } from './occurrenceId'
import { originalStartOf } from './originalStart'
import { parseRepeat } from './parseRepeat'
import { repeatText } from './repeatText'
import { shiftOccurrences } from './seriesChange'
import { datesFollowing, repeatEndOf } from './seriesFollowers'
import { seriesMoveRefusal, shiftedSeriesTimes } from './seriesMove'
import { timesInTermsOf } from './timesInTermsOf'

/** What events that repeat need. Most libraries have few, so it is loaded on first need. */
export const repeatEngine = {
  createEventDatesCache,
  datesFollowing,
  eventDatesInRange,
  expandSeries,
  floatingTimesOf,
  measureRepeatEngine,
  occurrenceId,
  occurrenceIdAvoiding,
  originalStartOf,
  parseRepeat,
  repeatEndOf,
  repeatText,
  seriesMoveRefusal,
  shiftOccurrences,
  shiftedSeriesTimes,
  timesInTermsOf,
}
