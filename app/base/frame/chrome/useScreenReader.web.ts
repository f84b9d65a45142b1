/**
 * Always false, because browsers don't reveal whether a screen reader is on. Unlike on phones, it can also reach a
 * hidden header.
 */
export function useScreenReader(): boolean {
  return false
}
