/** Moves the header's background up with the title as it hides. */
export function raised(by: number) {
  'worklet'
  return { transform: [{ translateY: -by }] }
}
