import { useFontScale } from './fontScale'

/** Whether text is so large that a title and what is said of it have no room beside each other. */
export function useLargeText(): boolean {
  return useFontScale() > 1.3
}
