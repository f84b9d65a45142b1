/** Arrow keys move rows only in browsers. On phones, screen readers use accessibility actions. */
export function stepWithKeys(_step: (step: 1 | -1) => void) {
  return {}
}
