import { Linking } from 'react-native'

/** Opens this app's page in the phone's settings. Null in browsers. */
export const openAppSettings: (() => void) | null = () => {
  Linking.openSettings().catch(() => {})
}
