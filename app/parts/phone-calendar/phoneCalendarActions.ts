import { withListedCalendars } from '@fendles/client/phone-calendar/calendarList'
import {
  type CalendarPermission,
  PhoneCalendarError,
} from '@fendles/client/phone-calendar/phoneCalendarPort'
import { requestCalendarRead } from '@fendles/client/phone-calendar/requestCalendarRead'
import {
  changePhoneCalendar,
  connectPhoneCalendar,
  disconnectPhoneCalendar,
  setCalendarShown,
} from '@fendles/client/writes/events/phoneCalendar'
import {
  type ConnectionSettings,
  defaultConnectionSettings,
} from '@fendles/core/wire/calendarConnection'
import Constants from 'expo-constants'
import { phoneClient } from '../../base/library/phoneClient'
import { queryClient } from '../../base/library/queryClient'
import { getInstallId } from '../../base/platform/device-storage/installId'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'
import { calendarPermissionQuery } from './phoneCalendarState'

const LABEL_LENGTH = 200

/** Errors are handled by the caller. */
export const phoneCalendarActions = {
  /** Connects this phone's calendar if access is allowed and no other phone has one connected. */
  async connect(): Promise<CalendarPermission> {
    const client = phoneClient()
    if (phoneCalendar === null) return 'restricted'
    let permission = await phoneCalendar.permission()
    if (permission === 'undetermined') permission = await phoneCalendar.requestPermission()
    queryClient.setQueryData(calendarPermissionQuery.queryKey, permission)
    if (permission !== 'allowed') return permission
    const installId = await getInstallId().catch((cause) => {
      const message = 'Fendles could not read this phone’s identity. Try again in a moment.'
      throw new PhoneCalendarError('store', message, { cause })
    })
    const listed = await phoneCalendar.listCalendars()
    await client.write(connectPhoneCalendar, {
      installId,
      label: Constants.deviceName?.trim().slice(0, LABEL_LENGTH) || null,
      settingsFrom(earlier: ConnectionSettings | null) {
        const settings = earlier ?? defaultConnectionSettings()
        const calendars = withListedCalendars(settings.calendars, listed)
        return { ...settings, calendars, firstReadAt: null }
      },
    })
    return permission
  },

  /**
   * Works on every device, not only on the phone that imports the calendar. With "remove", the
   * imported events are deleted later, in batches.
   */
  async disconnect(events: 'keep' | 'remove'): Promise<void> {
    await phoneClient().write(disconnectPhoneCalendar, events)
  },

  async setCalendarShown(calendarId: string, shown: boolean): Promise<void> {
    await phoneClient().write(setCalendarShown, { calendarId, shown })
    void requestCalendarRead('switch')
  },

  /** Sets the calendar that new events are copied to. */
  async setAlsoSendTo(alsoSendTo: string | null): Promise<void> {
    await phoneClient().write(changePhoneCalendar, (settings) =>
      settings.alsoSendTo === alsoSendTo ? null : { ...settings, alsoSendTo },
    )
  },

  /** Sets whether deleting an event in Fendles also deletes it from the phone's calendar. */
  async setDeleteThere(deleteThere: ConnectionSettings['deleteThere']): Promise<void> {
    await phoneClient().write(changePhoneCalendar, (settings) =>
      settings.deleteThere === deleteThere ? null : { ...settings, deleteThere },
    )
  },

  /** Resolves when the import has ended. `useReadingState` has its result. */
  readNow: () => requestCalendarRead('retry'),
}
