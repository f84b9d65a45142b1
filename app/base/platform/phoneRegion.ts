import { getLocales } from 'expo-localization'

/** The person's region for shops and films, as two capital letters. Null if unknown. */
export function phoneRegion(): string | null {
  try {
    return regionOf(getLocales().map(({ regionCode }) => regionCode))
  } catch {
    return null
  }
}

/** The first valid region. Some phones return a continent ("419") or nothing. */
export function regionOf(codes: readonly (string | null | undefined)[]): string | null {
  const regions = codes.map((code) => code?.trim().toUpperCase() ?? '')
  return regions.find((region) => /^[A-Z]{2}$/.test(region)) ?? null
}
