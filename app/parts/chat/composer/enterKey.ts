/** On phones Return begins a new line; browsers need the twin of this file. */
export function enterKey(_onEnter: () => void) {
  return undefined
}
