import type { SimulatedCalendar } from '@fendles/client/phone-calendar/simulatedCalendar'
import type { PhoneOwner } from './phoneOwner'

export function simulatedOwner(calendarApp: SimulatedCalendar['calendarApp']): PhoneOwner {
  return {
    addCalendar: async (calendar) => calendarApp.addCalendar(calendar),
    removeCalendar: async (id) => calendarApp.removeCalendar(id),
    addEvents: async (calendarId, events) =>
      calendarApp.together(() => {
        for (const { repeatWeeklyTimes, ...event } of events) {
          const repeat = repeatWeeklyTimes ? { everyDays: 7, count: repeatWeeklyTimes } : null
          calendarApp.addEvent({ ...event, calendarId, repeat })
        }
      }),
    renameEvents: async (events) =>
      calendarApp.together(() => {
        for (const { event, title } of events) calendarApp.changeEvent(event, { title })
      }),
    moveToCalendar: async ({ id }, calendarId) => calendarApp.moveToCalendar(id, calendarId),
  }
}
