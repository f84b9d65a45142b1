import { Linking } from 'react-native'

/** Opens the phone's settings for this app. Null in browsers. */
export const openAppSettings: (() => void) | null = () => {
  Linking.openSettings().catch(() => {})
}
