/** Rows only move with the arrow keys on the web. Screen readers on phones use accessibility actions instead. */
export function stepWithKeys(_step: (step: 1 | -1) => void) {
  return {}
}
