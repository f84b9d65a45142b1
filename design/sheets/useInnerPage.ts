import { useBack } from '../layers/useBack'
import { useSheetOpen } from './sheetContexts'

/** For a page inside a sheet: from there, going back leads to the page before and leaves the sheet open. */
export function useInnerPage(isInner: boolean, onBack: () => void): void {
  useBack(useSheetOpen() && isInner, onBack)
}
