/**
 * Always false, because browsers don't reveal whether a screen reader is on. A hidden header is no problem in browsers,
 * because their screen readers can reach it.
 */
export function useScreenReader(): boolean {
  return false
}
