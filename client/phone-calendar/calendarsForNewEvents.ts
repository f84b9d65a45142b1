import { compareTexts } from '@fendles/core/values/compareTexts'
import type { CalendarEntry, ConnectionSettings } from '@fendles/core/wire/calendarConnection'

/** A calendar that still exists on the phone, with a name to display. */
export type PhoneCalendarChoice = CalendarEntry & { id: string }

type Calendars = Pick<ConnectionSettings, 'calendars'>

/** Sorts writable calendars first, then by name. */
export function calendarsInOrder({ calendars }: Calendars): PhoneCalendarChoice[] {
  return Object.entries(calendars)
    .filter(([, { gone }]) => !gone)
    .map(([id, entry]) => ({ ...entry, id, name: entry.name.trim() || 'Untitled calendar' }))
    .sort(
      (a, b) =>
        Number(a.readOnly) - Number(b.readOnly) ||
        a.name.toLowerCase().localeCompare(b.name.toLowerCase()) ||
        compareTexts(a.id, b.id),
    )
}

export function shownWritableCalendars(settings: Calendars): PhoneCalendarChoice[] {
  return calendarsInOrder(settings).filter(({ shown, readOnly }) => shown && !readOnly)
}

type Connection = { status: string; settings: ConnectionSettings }

/** Empty until the phone's calendar has been read for the first time. */
export function calendarsForNewEvents(connection: Connection | null): PhoneCalendarChoice[] {
  if (connection === null || !['active', 'error'].includes(connection.status)) return []
  return connection.settings.firstReadAt === null ? [] : shownWritableCalendars(connection.settings)
}
