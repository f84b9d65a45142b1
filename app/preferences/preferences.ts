import type { LibraryDatabase } from '@fendles/client/database/port'
import {
  readDeviceState,
  readDeviceStates,
  writeDeviceState,
} from '@fendles/client/writes/deviceState'
import { type DeviceStore, isDeviceFactName } from './deviceFacts'

/** The names of the preferences that more than one file reads or writes. */
export const PREF_KEYS = {
  aiConsentLastKnown: 'pref_ai_consent_last_known',
  readingTextSize: 'pref_reading_text_size',
  themePreference: 'pref_theme_preference',
  groundPreference: 'pref_ground_preference',
  lastEventFendle: 'pref_last_event_fendle',
  calendarDayHourHeight: 'pref_calendar_day_hour_height',
  calendarMonthStep: 'pref_calendar_month_step',
  aiSuggestSubcategories: 'pref_ai_suggest_subcategories',
  chatTurnPushEnabled: 'pref_chat_turn_push_enabled',
  chatQueue: 'pref_chat_queue_unsent',
  mapType: 'pref_map_type',
  mapViewport: 'pref_map_viewport',
  testingPullRequestLabel: 'pref_testing_pr_label',
  testingLaunchCounter: 'pref_testing_launch_counter',
  otaReloadAttempts: 'pref_ota_reload_attempts',
} as const

export type OpenLibrary = { db: LibraryDatabase; userId: string }

export class PhoneClientNotOpenError extends Error {
  override name = 'PhoneClientNotOpenError'

  constructor() {
    super('Your library is not open yet. Try again in a moment.')
  }
}

export type Preferences = {
  get(name: string): Promise<string | null>
  /** Names without a value are missing from the map. */
  getAll(names: string[]): Promise<Map<string, string>>
  set(name: string, value: string): Promise<void>
}

/**
 * What the app remembers of the person's choices. A few belong to the phone; all others to the
 * signed-in account, in whose library they lie, and there are none while no library is open.
 */
export function createPreferences(
  device: DeviceStore,
  openLibrary: () => OpenLibrary | null,
): Preferences {
  return {
    async get(name) {
      if (isDeviceFactName(name)) return device.get(name)
      const library = openLibrary()
      return library && readDeviceState(library.db, name)
    },

    async getAll(names) {
      const library = openLibrary()
      const ofAccount = names.filter((name) => !isDeviceFactName(name))
      const found = new Map(library && (await readDeviceStates(library.db, ofAccount)))
      for (const name of names.filter(isDeviceFactName)) {
        const value = device.get(name)
        if (value !== null) found.set(name, value)
      }
      return found
    },

    async set(name, value) {
      if (isDeviceFactName(name)) return device.set(name, value)
      const library = openLibrary()
      if (library === null) throw new PhoneClientNotOpenError()
      await writeDeviceState(library.db, library.userId, name, value)
    },
  }
}
