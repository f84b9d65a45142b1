import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { space } from '../tokens'

/** The space at the bottom of a sheet, where phones may show their home indicator. */
export function useSheetEnd(): number {
  return Math.max(useSafeAreaInsets().bottom, space.s4)
}
