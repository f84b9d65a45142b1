/** The style of a header's material that goes up with the title, as far as that has hidden. */
export function raised(by: number) {
  'worklet'
  return { transform: [{ translateY: -by }] }
}
