import Constants from 'expo-constants'

/** Of the whole app, as people know it from the store. */
export const appVersion: string | null = Constants.expoConfig?.version ?? null
