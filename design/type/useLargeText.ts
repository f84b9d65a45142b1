import { useFontScale } from './fontScale'

/** Whether text is so large that a title and its details no longer fit next to each other. */
export function useLargeText(): boolean {
  return useFontScale() > 1.3
}
