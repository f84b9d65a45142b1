/** Phones have their own actions for that. */
export function stepWithKeys(_step: (step: 1 | -1) => void) {
  return {}
}
