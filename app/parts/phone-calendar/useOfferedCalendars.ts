import {
  type PhoneCalendarChoice,
  writableCalendars,
} from '@fendles/client/phone-calendar/writableCalendars'
import { phoneCalendar } from '../../base/platform/phoneCalendar'
import { useIsReader, usePhoneConnection } from './phoneCalendarState'

export type OfferedCalendars = {
  calendars: readonly PhoneCalendarChoice[]
  /** The one that new events also go to, unless the person says otherwise. */
  usualId: string | null
}

/** The phone's calendars that can get a copy of a new event: only on the phone that reads them. */
export function useOfferedCalendars(): OfferedCalendars {
  const connection = usePhoneConnection()
  const isReader = useIsReader()
  const calendars =
    phoneCalendar !== null && isReader && connection ? writableCalendars(connection) : []
  const usual = calendars.find(({ id }) => id === connection?.settings.alsoSendTo)
  return { calendars, usualId: usual?.id ?? null }
}
