/** Always false, because browsers don't reveal whether a screen reader is on. */
export function useScreenReader(): boolean {
  return false
}
