import type { PlayedCalendar } from '@fendles/client/phone-calendar/playedCalendar'

/** Only browsers need one: phones have their own. */
export const playedCalendar: PlayedCalendar | null = null
