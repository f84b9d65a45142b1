import { Redirect } from 'expo-router'
import { ConsolePage } from '../../../dev/ConsolePage'
import { DEV_PAGES } from '../../../dev/devPages'

export default function ConsoleRoute() {
  return DEV_PAGES ? <ConsolePage /> : <Redirect href="/" />
}
