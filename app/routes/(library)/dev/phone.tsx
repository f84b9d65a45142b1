import { PhonePage } from '../../../dev/phone/PhonePage'

export default PhonePage
