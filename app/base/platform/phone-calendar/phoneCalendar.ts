import type { PhoneCalendar } from '@fendles/client/phone-calendar/phoneCalendarPort'

/** Null where the app can't use the phone's calendar, as on Android. iPhones use `phoneCalendar.ios.ts`. */
export const phoneCalendar: PhoneCalendar | null = null
