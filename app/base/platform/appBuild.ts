import { nativeBuildVersion } from 'expo-application'
import { Platform } from 'react-native'

/** The build number of the installed app. Code updates don't change it. */
export const buildNumber: string | null = nativeBuildVersion

/** "iOS 19.2", or "Android 36" with the API level. */
export const platformName = `${Platform.OS === 'android' ? 'Android' : 'iOS'} ${Platform.Version}`
