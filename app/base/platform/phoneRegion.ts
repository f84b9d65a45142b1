import { getLocales } from 'expo-localization'

/** The country in the phone's settings, such as "DE". */
export function phoneRegion(): string | null {
  try {
    return regionOf(getLocales().map(({ regionCode }) => regionCode))
  } catch {
    return null
  }
}

/** The first country code. Skips larger regions, such as "419" for Latin America. */
export function regionOf(codes: readonly (string | null | undefined)[]): string | null {
  const regions = codes.map((code) => code?.trim().toUpperCase() ?? '')
  return regions.find((region) => /^[A-Z]{2}$/.test(region)) ?? null
}
