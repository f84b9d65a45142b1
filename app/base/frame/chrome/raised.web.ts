/** Uses a margin, because some browsers don't blur behind elements that extend beyond the window. */
export function raised(by: number) {
  'worklet'
  return { marginBottom: by }
}
