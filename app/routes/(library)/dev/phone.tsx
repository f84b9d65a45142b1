import { PhonePage } from '@fendles/app/dev/phone/PhonePage'

export default PhonePage
