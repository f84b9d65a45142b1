import {
  createSimulatedCalendar,
  emptySimulatedState,
  type SimulatedState,
} from '@fendles/client/phone-calendar/simulatedCalendar'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { DEV_PAGES } from '../../config/buildConfig'
import { clockNow } from '../clock/clock'

const KEY = 'fendles.played-calendar'

/**
 * A simulated phone calendar for builds with developers' pages. It is stored in the browser, because an empty
 * calendar after a reload would look as if all events had been deleted.
 */
export const simulatedCalendar = DEV_PAGES
  ? createSimulatedCalendar({
      state:
        (parsedJson(localStorage.getItem(KEY)) as SimulatedState | null) ?? emptySimulatedState(),
      save: (state) => localStorage.setItem(KEY, JSON.stringify(state)),
      now: clockNow,
      zone: getDeviceTimezone,
    })
  : null
