/** Browsers don't reveal whether a screen reader is on. Their screen readers can also reach hidden headers. */
export function useScreenReader(): boolean {
  return false
}
