import { type ColorSchemeName, useColorScheme as usePhoneColorScheme } from 'react-native'

export function useColorScheme(): ColorSchemeName | null | undefined {
  return usePhoneColorScheme()
}
