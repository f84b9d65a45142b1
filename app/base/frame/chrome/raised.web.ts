/** A margin, because some browsers blur nothing behind what reaches beyond the window's edge. */
export function raised(by: number) {
  'worklet'
  return { marginBottom: by }
}
