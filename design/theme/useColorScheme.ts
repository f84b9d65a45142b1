import { type ColorSchemeName, useColorScheme as usePhoneColorScheme } from 'react-native'

/** Whether the device is light or dark, and follows it. */
export function useColorScheme(): ColorSchemeName | null | undefined {
  return usePhoneColorScheme()
}
