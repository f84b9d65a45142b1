import type { PhoneCalendar } from '@fendles/client/phone-calendar/phoneCalendarPort'
import { playedCalendar } from './playedCalendar'

export const phoneCalendar: PhoneCalendar | null = playedCalendar?.port ?? null
