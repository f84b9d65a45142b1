/** Phones let a keyboard's space bar press a control by themselves; browsers need the twin of this file. */
export function pressWithSpace(_press: () => void) {
  return undefined
}
