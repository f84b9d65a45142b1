/** Phones support keyboards for all controls. Browsers use the .web version of this file. */
export function pressWithKeys(_press: () => void) {
  return undefined
}
