import { PhoneCalendarScreen } from '../../../../features/phone-calendar/PhoneCalendarScreen'

export default PhoneCalendarScreen
