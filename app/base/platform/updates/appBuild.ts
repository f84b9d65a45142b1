import { nativeBuildVersion } from 'expo-application'
import { Platform } from 'react-native'

/** Over-the-air updates don't change this number. */
export const buildNumber: string | null = nativeBuildVersion

/** "iOS 19.2", or "Android 36" with the API level. */
export const platformName = `${Platform.OS === 'android' ? 'Android' : 'iOS'} ${Platform.Version}`
