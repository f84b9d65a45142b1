/** The same in a browser, some of which blur nothing behind what reaches beyond the window's edge. */
export function raised(by: number) {
  'worklet'
  return { marginBottom: by }
}
