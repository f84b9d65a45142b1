/** Phones need no handler: hardware keyboards work with all controls. Browsers use the .web version of this file. */
export function pressWithKeys(_press: () => void) {
  return undefined
}
