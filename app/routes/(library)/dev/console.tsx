import { Redirect } from 'expo-router'
import { DEV_PAGES } from '../../../base/config/buildConfig'
import { ConsolePage } from '../../../dev/ConsolePage'

export default function ConsoleRoute() {
  return DEV_PAGES ? <ConsolePage /> : <Redirect href="/" />
}
