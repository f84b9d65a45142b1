/** What the person typed in another field while the page was getting the focus. */
type EarlierLetters = {
  /** How many letters had already been added to the note when the person deleted them in that field. */
  removed: number
  text: string
}

/**
 * Adds the earlier letters to `atFocus`, the note's text when the page got the focus. `current` is shorter if the
 * person has pressed Backspace since. The same number of characters is then removed from the end of the result.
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
