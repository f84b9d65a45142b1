/**
 * Compares by character codes, for day keys, times and ids, and to break ties. To sort names that people read, use
 * `compareNames`.
 */
export function compareTexts(a: string, b: string): -1 | 0 | 1 {
  if (a === b) return 0
  return a < b ? -1 : 1
}
