import { useWindowDimensions } from 'react-native'

/** How much larger than normal the person reads text, by the phone's setting. */
export function useFontScale(): number {
  return useWindowDimensions().fontScale
}
