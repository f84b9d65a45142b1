/** Browsers don't reveal this. Their screen readers can also reach hidden headers. */
export function useScreenReader(): boolean {
  return false
}
