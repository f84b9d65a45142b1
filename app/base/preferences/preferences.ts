import { readFact, readFacts, writeFact } from '../library/libraryFacts'
import { phoneClientIfOpen } from '../library/phoneClient'
import { isDeviceFactName } from '../platform/device-storage/deviceFacts'
import { deviceStore } from '../platform/device-storage/deviceStore'

export const PREF_KEYS = {
  readingTextSize: 'pref_reading_text_size',
  themePreference: 'pref_theme_preference',
  groundPreference: 'pref_ground_preference',
  lastEventFendle: 'pref_last_event_fendle',
  calendarDayHourHeight: 'pref_calendar_day_hour_height',
  calendarMonthStep: 'pref_calendar_month_step',
  chatQueue: 'pref_chat_queue_unsent',
  mapType: 'pref_map_type',
  mapViewport: 'pref_map_viewport',
  mapPanelCollapsed: 'pref_map_panel_collapsed',
  testingPullRequestLabel: 'pref_testing_pr_label',
  testingLaunchCounter: 'pref_testing_launch_counter',
  otaReloadAttempts: 'pref_ota_reload_attempts',
} as const

// The person's preferences, which aren't synced. A few apply to all accounts, the others are stored in the library file
// of the signed-in account. While no library is open, only those for all accounts have values.

export async function getPref(name: string): Promise<string | null> {
  if (isDeviceFactName(name)) return deviceStore.get(name)
  const library = phoneClientIfOpen()
  return library && readFact(name, library)
}

/** Names without a value are missing from the map. Not used by any screen yet. */
export async function getPrefs(names: string[]): Promise<Map<string, string>> {
  const library = phoneClientIfOpen()
  const ofAccount = names.filter((name) => !isDeviceFactName(name))
  const found = new Map(library && (await readFacts(ofAccount, library)))
  for (const name of names.filter(isDeviceFactName)) {
    const value = deviceStore.get(name)
    if (value !== null) found.set(name, value)
  }
  return found
}

export async function setPref(name: string, value: string): Promise<void> {
  if (isDeviceFactName(name)) return deviceStore.set(name, value)
  await writeFact(name, value)
}
