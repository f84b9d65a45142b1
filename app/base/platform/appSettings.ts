import { Linking } from 'react-native'

/** Opens the phone's settings for this app. Null if there are none. */
export const openAppSettings: (() => void) | null = () => {
  Linking.openSettings().catch(() => {})
}
