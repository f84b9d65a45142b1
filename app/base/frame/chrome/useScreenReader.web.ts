/** Browsers keep it to themselves; their screen readers also reach what is hidden by scrolling. */
export function useScreenReader(): boolean {
  return false
}
