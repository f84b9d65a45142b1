import { getDeviceTimezone } from '@fendles/core/dates/zones'
import { type EventWhen, eventTimesOf } from '@fendles/core/events/eventTimes'
import * as store from 'expo-calendar'
import { phoneCalendar } from '../../base/platform/phone-calendar/phoneCalendar'
import type { PhoneOwner } from './phoneOwner'

export const phoneOwner: PhoneOwner | null = {
  async addCalendar({ title, colour }) {
    const { source } = store.getDefaultCalendarSync()
    const { id } = await store.createCalendar({
      title,
      ...(colour && { color: colour }),
      entityType: store.EntityTypes.EVENT,
      source,
      sourceId: source.id,
      allowsModifications: true,
      allowedAvailabilities: [],
    })
    return id
  },

  async removeCalendar(id) {
    await (await store.ExpoCalendar.get(id)).delete()
  },

  async addEvents(calendarId, events) {
    const calendar = await store.ExpoCalendar.get(calendarId)
    for (const { when, repeatWeeklyTimes, ...event } of events) {
      const recurrenceRule = repeatWeeklyTimes
        ? { frequency: store.Frequency.WEEKLY, interval: 1, occurrence: repeatWeeklyTimes }
        : undefined
      await calendar.createEvent({ ...event, ...datesOf(when), recurrenceRule })
    }
  },

  async renameEvents(events) {
    for (const { event, title } of events) {
      await phoneCalendar?.updateEvent(event, { title }, 'this')
    }
  },

  async moveToCalendar({ id, title }, calendarId) {
    // The phone accepts `calendarId`, although the package's types don't contain it.
    const changes = { title, calendarId }
    await (await store.ExpoCalendarEvent.get(id)).update(changes)
  },
}

function datesOf(when: EventWhen) {
  const times = eventTimesOf(when, getDeviceTimezone())
  if (!times?.startsAt) throw new Error('A seeded event has no start.')
  const { startsAt, endsAt, allDay } = times
  // In the phone's calendar, an all-day event ends in the last second of its day.
  const end = endsAt === null ? Date.parse(startsAt) : Date.parse(endsAt) - (allDay ? 1000 : 0)
  return { allDay, startDate: new Date(startsAt), endDate: new Date(end) }
}
