import {
  calendarsForNewEvents,
  type PhoneCalendarChoice,
} from '@fendles/client/phone-calendar/calendarsForNewEvents'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'
import { useIsReader, usePhoneConnection } from './phoneCalendarState'

export type OfferedCalendars = {
  calendars: readonly PhoneCalendarChoice[]
  /** The calendar that new events are copied to by default. */
  usualId: string | null
}

/** Phone calendars that new events can be copied to. Empty if this device doesn't import any. */
export function useOfferedCalendars(): OfferedCalendars {
  const connection = usePhoneConnection()
  const isReader = useIsReader()
  const calendars =
    phoneCalendar !== null && isReader && connection ? calendarsForNewEvents(connection) : []
  const usual = calendars.find(({ id }) => id === connection?.settings.alsoSendTo)
  return { calendars, usualId: usual?.id ?? null }
}
