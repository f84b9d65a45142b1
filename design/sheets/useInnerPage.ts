import { useBack } from '../layers/useBack'
import { useSheetOpen } from './sheetContexts'

/** For pages inside a sheet: going back returns to the previous page instead of closing the sheet. */
export function useInnerPage(isInner: boolean, onBack: () => void): void {
  useBack(useSheetOpen() && isInner, onBack)
}
