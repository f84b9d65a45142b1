/**
 * Shortens the header's background instead of moving it up, because some browsers don't blur behind elements that
 * extend beyond the window.
 */
export function raised(by: number) {
  'worklet'
  return { marginBottom: by }
}
