import type { SimulatedCalendar } from '@fendles/client/phone-calendar/simulatedCalendar'
import type { PhoneOwner } from './phoneOwner'

/** Makes changes in groups, so that listeners are only called once for hundreds of changes. */
export function simulatedOwner(hand: SimulatedCalendar['calendarApp']): PhoneOwner {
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
