import type { PhoneCalendar } from '@fendles/client/phone-calendar/phoneCalendarPort'

/** Null where there is none that the app could read. */
export const phoneCalendar: PhoneCalendar | null = null
