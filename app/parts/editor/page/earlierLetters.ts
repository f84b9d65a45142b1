/** Letters that the person typed in another field before the page got the focus. */
type EarlierLetters = {
  /**
   * How many letters to delete from the note before adding `text`. They were added to the note
   * earlier, but then deleted in the other field.
   */
  removed: number
  text: string
}

/**
 * Adds `text` to `atFocus`, the note's text when the page got the focus. If the person has pressed
 * Backspace since, `current` is shorter, and the result is cut by the same number of letters.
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
