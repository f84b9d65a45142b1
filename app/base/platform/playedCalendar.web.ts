import {
  createPlayedCalendar,
  emptyPlayedState,
  type PlayedState,
} from '@fendles/client/phone-calendar/playedCalendar'
import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { DEV_PAGES } from '../config/buildConfig'
import { clockNow } from './clock'

const KEY = 'fendles.played-calendar'

/**
 * A phone's calendar for builds with developers' pages, one of which plays the phone. The browser keeps
 * it: if a reload emptied it, the next reading would take all its events for deleted.
 */
export const playedCalendar = DEV_PAGES
  ? createPlayedCalendar({
      state: (parsedJson(localStorage.getItem(KEY)) as PlayedState | null) ?? emptyPlayedState(),
      save: (state) => localStorage.setItem(KEY, JSON.stringify(state)),
      now: clockNow,
      zone: getDeviceTimezone,
    })
  : null
