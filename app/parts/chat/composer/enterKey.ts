/** On phones, Return starts a new line. Browsers use `enterKey.web.ts`. */
export function enterKey(_onEnter: () => void) {
  return undefined
}
