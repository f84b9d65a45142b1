/** Phones let a keyboard reach a link within words; browsers need the twin of this file. */
export function linkKeys(_open: () => void) {
  return {}
}
