import type { PhoneCalendar } from '@fendles/client/phone-calendar/phoneCalendarPort'

/** Null if there is no calendar that the app can read. */
export const phoneCalendar: PhoneCalendar | null = null
