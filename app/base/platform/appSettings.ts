import { Linking } from 'react-native'

/** Null in browsers. */
export const openAppSettings: (() => void) | null = () => {
  Linking.openSettings().catch(() => {})
}
