import { type ColorSchemeName, useColorScheme as usePhoneColorScheme } from 'react-native'

/** Whether the device is in light or dark mode. */
export function useColorScheme(): ColorSchemeName | null | undefined {
  return usePhoneColorScheme()
}
