import type { PlayedCalendar } from '@fendles/client/phone-calendar/playedCalendar'
import type { PhoneOwner } from './phoneOwner'

/** Hundreds of changes are one for whoever keeps or shows the calendar. */
export function playedOwner(hand: PlayedCalendar['hand']): PhoneOwner {
  return {
    addCalendar: async (calendar) => hand.addCalendar(calendar),
    removeCalendar: async (id) => hand.removeCalendar(id),
    addEvents: async (calendarId, events) =>
      hand.together(() => {
        for (const { repeatWeeklyTimes, ...event } of events) {
          const repeat = repeatWeeklyTimes ? { everyDays: 7, count: repeatWeeklyTimes } : null
          hand.addEvent({ ...event, calendarId, repeat })
        }
      }),
    renameEvents: async (events) =>
      hand.together(() => {
        for (const { event, title } of events) hand.changeEvent(event, { title })
      }),
    moveToCalendar: async ({ id }, calendarId) => hand.moveToCalendar(id, calendarId),
  }
}
