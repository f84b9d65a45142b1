/** Compares day keys, times and ids, which sort correctly as plain text. */
export function compareTexts(a: string, b: string): -1 | 0 | 1 {
  if (a === b) return 0
  return a < b ? -1 : 1
}
