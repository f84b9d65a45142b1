import { nativeBuildVersion } from 'expo-application'
import { Platform } from 'react-native'

/** The number of the app that was installed, which updates of its code don't change. */
export const buildNumber: string | null = nativeBuildVersion

/** "iOS 19.2", or "Android 36", which is its API level. */
export const platformName = `${Platform.OS === 'android' ? 'Android' : 'iOS'} ${Platform.Version}`
