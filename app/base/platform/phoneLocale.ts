import { getLocales } from 'expo-localization'

/** The phone's locale for formatting numbers: "en-GB". */
export function phoneLocale(): string {
  return getLocales()[0]?.languageTag || 'en'
}
