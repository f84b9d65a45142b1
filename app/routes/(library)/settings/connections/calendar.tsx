import { PhoneCalendarScreen } from '@fendles/app/features/phone-calendar/PhoneCalendarScreen'

export default PhoneCalendarScreen
