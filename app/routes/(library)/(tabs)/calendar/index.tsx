import { CalendarScreen } from '@fendles/app/features/calendar/CalendarScreen'

export default CalendarScreen
