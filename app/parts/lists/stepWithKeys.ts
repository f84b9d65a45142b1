/** Does nothing on phones. There, screen readers move rows with accessibility actions. */
export function stepWithKeys(_step: (step: 1 | -1) => void) {
  return {}
}
