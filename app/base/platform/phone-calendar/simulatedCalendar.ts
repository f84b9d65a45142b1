import type { SimulatedCalendar } from '@fendles/client/phone-calendar/simulatedCalendar'

/** Only browsers need a simulated calendar. */
export const simulatedCalendar: SimulatedCalendar | null = null
