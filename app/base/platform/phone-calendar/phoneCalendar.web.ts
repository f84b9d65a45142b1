import type { PhoneCalendar } from '@fendles/client/phone-calendar/phoneCalendarPort'
import { simulatedCalendar } from './simulatedCalendar'

export const phoneCalendar: PhoneCalendar | null = simulatedCalendar?.port ?? null
