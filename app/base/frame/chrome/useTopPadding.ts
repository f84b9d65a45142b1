import { space } from '@fendles/design/tokens'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

/** The distance of a header from the top of the screen. Browsers have no status bar, so it is never zero. */
export function useTopPadding(): number {
  return Math.max(useSafeAreaInsets().top, space.s3)
}
