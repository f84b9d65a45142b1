import type { PhoneCalendar, PhoneEvent, PhoneEventRef } from './phoneCalendarPort'

/**
 * Wraps the phone's calendar so that it accepts and returns the calendar ids that are stored in the settings. The phone
 * may have given its calendars new ids since.
 */
export function withKnownIds(
  phone: PhoneCalendar,
  idsInSettings: ReadonlyMap<string, string>,
): PhoneCalendar {
  if ([...idsInSettings].every(([phoneId, id]) => phoneId === id)) return phone
  const phoneIds = new Map([...idsInSettings].map(([phoneId, id]) => [id, phoneId]))
  const toPhone = (id: string) => phoneIds.get(id) ?? id
  const fromPhone = (id: string) => idsInSettings.get(id) ?? id
  const refToPhone = (ref: PhoneEventRef) => ({ ...ref, calendarId: toPhone(ref.calendarId) })
  const withKnownId = <Event extends PhoneEvent | null>(event: Event): Event =>
    event && { ...event, calendarId: fromPhone(event.calendarId) }
  return {
    permission: phone.permission,
    requestPermission: phone.requestPermission,
    listCalendars: async () =>
      (await phone.listCalendars()).map((calendar) => ({
        ...calendar,
        id: fromPhone(calendar.id),
      })),
    listEvents: async ({ calendarIds, ...range }) =>
      (await phone.listEvents({ calendarIds: calendarIds.map(toPhone), ...range })).map(
        withKnownId,
      ),
    findEvent: async (ref) => withKnownId(await phone.findEvent(refToPhone(ref))),
    findSeriesStart: async ({ calendarId, id }) =>
      withKnownId(await phone.findSeriesStart({ calendarId: toPhone(calendarId), id })),
    readGuests: (ref) => phone.readGuests(refToPhone(ref)),
    createEvent: async (calendarId, ...event) =>
      withKnownId(await phone.createEvent(toPhone(calendarId), ...event)),
    removeMark: (ref) => phone.removeMark(refToPhone(ref)),
    updateEvent: async (ref, fields, scope) =>
      withKnownId(await phone.updateEvent(refToPhone(ref), fields, scope)),
    deleteEvent: (ref) => phone.deleteEvent(refToPhone(ref)),
  }
}
