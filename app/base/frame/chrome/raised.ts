/** Moves the header's background up by the hidden part of the title row. */
export function raised(by: number) {
  'worklet'
  return { transform: [{ translateY: -by }] }
}
