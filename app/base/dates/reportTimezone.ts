import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { getCalendars, getLocales } from 'expo-localization'
import { AppState } from 'react-native'
import { api } from '../api/api'
import type { UpkeepJob } from '../library/createPhoneRuntime'
import { reportDeviceTimezoneIfNeeded } from './timezoneReport'
import { followDeviceTimezone } from './useActiveTimezone'

export const reportTimezone: UpkeepJob = () => {
  // Reports are sent one after the other, so that a delayed report can't overwrite a newer time zone.
  const inTurn = createSerialQueue()
  const tellServer = (reason: 'launch' | 'active') =>
    reportDeviceTimezoneIfNeeded(reason, {
      getCalendars,
      patchTimezone: (timezone, locale) => api.updatePerson({ timezone, locale }),
      getDeviceLocale: () => getLocales()[0]?.languageTag,
      maxPatchAttempts: 4,
    })
  async function report(reason: 'launch' | 'active'): Promise<void> {
    try {
      await inTurn(() => tellServer(reason))
    } catch (error) {
      console.warn('[tz-report] could not be made:', error)
    }
  }
  void report('launch')
  const returning = AppState.addEventListener('change', (state) => {
    if (state !== 'active') return
    void followDeviceTimezone()
    void report('active')
  })
  return () => returning.remove()
}
