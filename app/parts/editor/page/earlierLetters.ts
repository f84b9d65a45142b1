/**
 * What the person typed in another field before the page got the focus. If "Tea" is already in the
 * note, but was changed to "Ten" in that field, `removed` is 1 and `text` is "n".
 */
export type EarlierLetters = {
  removed: number
  text: string
}

/**
 * Adds `text` to `atFocus`, the note's text when the page got the focus. If `current` is shorter,
 * the person has pressed Backspace since, and the result loses the same number of letters.
 */
export function withEarlierLetters(
  atFocus: string,
  current: string,
  { removed, text }: EarlierLetters,
): string {
  const typed = [...(atFocus.slice(0, Math.max(0, atFocus.length - removed)) + text)]
  const deletedSince = Math.max(0, [...atFocus].length - [...current].length)
  return typed.slice(0, Math.max(0, typed.length - deletedSince)).join('')
}
