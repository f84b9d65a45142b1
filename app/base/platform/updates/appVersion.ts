import Constants from 'expo-constants'

/** The version shown in the app store. */
export const appVersion: string | null = Constants.expoConfig?.version ?? null
