import { simulatedCalendar } from '../../base/platform/phone-calendar/simulatedCalendar'
import type { PhoneOwner } from './phoneOwner'
import { simulatedOwner } from './simulatedOwner'

export const phoneOwner: PhoneOwner | null =
  simulatedCalendar && simulatedOwner(simulatedCalendar.calendarApp)
