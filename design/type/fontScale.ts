import { useWindowDimensions } from 'react-native'

/** The phone's text-size setting, as a factor. */
export function useFontScale(): number {
  return useWindowDimensions().fontScale
}
