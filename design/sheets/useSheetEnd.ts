import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { space } from '../tokens'

/** The empty space at a sheet's foot, in which a phone may draw its home indicator. */
export function useSheetEnd(): number {
  return Math.max(useSafeAreaInsets().bottom, space.s4)
}
