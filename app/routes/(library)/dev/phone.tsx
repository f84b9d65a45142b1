import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../../../base/config/buildConfig'
import { PhonePage } from '../../../dev/PhonePage'

export default function PhoneRoute() {
  return DEV_PAGES ? <PhonePage /> : <Redirect href="/" />
}
