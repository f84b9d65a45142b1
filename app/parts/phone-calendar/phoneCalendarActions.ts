import { withListedCalendars } from '@fendles/client/phone-calendar/calendarList'
import {
  type CalendarPermission,
  PhoneCalendarError,
} from '@fendles/client/phone-calendar/phoneCalendarPort'
import { requestStoreRead } from '@fendles/client/phone-calendar/requestStoreRead'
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
import { getInstallId } from '../../base/platform/installId'
import { phoneCalendar } from '../../base/platform/phoneCalendar'
import { calendarPermissionQuery } from './phoneCalendarState'

const LABEL_LENGTH = 200

/** What a person does with the connection to their phone's calendar. What fails reaches the caller. */
export const phoneCalendarActions = {
  /**
   * Asks for access if nobody has yet, and connects. Gives how access stands; without it nothing
   * changes, nor while another phone reads.
   */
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

  /** Ends the connection, on whichever device. The events that it brought stay, or go bit by bit. */
  async disconnect(events: 'keep' | 'remove'): Promise<void> {
    await phoneClient().write(disconnectPhoneCalendar, events)
  },

  async setCalendarShown(calendarId: string, shown: boolean): Promise<void> {
    await phoneClient().write(setCalendarShown, { calendarId, shown })
    void requestStoreRead('switch')
  },

  /** The calendar that new events also go to. */
  async setAlsoSendTo(alsoSendTo: string | null): Promise<void> {
    await phoneClient().write(changePhoneCalendar, (settings) =>
      settings.alsoSendTo === alsoSendTo ? null : { ...settings, alsoSendTo },
    )
  },

  async setDeleteThere(deleteThere: ConnectionSettings['deleteThere']): Promise<void> {
    await phoneClient().write(changePhoneCalendar, (settings) =>
      settings.deleteThere === deleteThere ? null : { ...settings, deleteThere },
    )
  },

  /** Resolves once the reading has ended. How it went, its state tells. */
  readNow: () => requestStoreRead('retry'),
}
