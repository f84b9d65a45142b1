/** Nothing to do on phones, where keyboards can reach links within text. Browsers use `linkKeys.web.ts`. */
export function linkKeys(_open: () => void) {
  return {}
}
