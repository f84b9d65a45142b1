import { getLocales } from 'expo-localization'

/** How the person's phone writes numbers: "en-GB". */
export function phoneLocale(): string {
  return getLocales()[0]?.languageTag || 'en'
}
