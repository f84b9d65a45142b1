/** Browsers need the twin of this file. */
export function tabStop(_isSelected: boolean) {
  return {}
}

export function rowKeys(_step: (step: 1 | -1) => void) {
  return {}
}
