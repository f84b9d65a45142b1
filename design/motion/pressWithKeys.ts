/** Phones let a keyboard press every control by themselves; browsers need the twin of this file. */
export function pressWithKeys(_press: () => void) {
  return undefined
}
