import { getLocales } from 'expo-localization'

/** Where the person is at home as far as shops and films go: two capital letters, or null. */
export function phoneRegion(): string | null {
  try {
    return regionOf(getLocales().map(({ regionCode }) => regionCode))
  } catch {
    return null
  }
}

/** The first that is one: some phones name a continent, "419", or nothing. */
export function regionOf(codes: readonly (string | null | undefined)[]): string | null {
  const regions = codes.map((code) => code?.trim().toUpperCase() ?? '')
  return regions.find((region) => /^[A-Z]{2}$/.test(region)) ?? null
}
