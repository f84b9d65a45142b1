import { nativeBuildVersion } from 'expo-application'

/** The number of the app that was installed, which updates of its code don't change. */
export const buildNumber: string | null = nativeBuildVersion
