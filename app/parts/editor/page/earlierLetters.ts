/** What the person typed in another field while the page was getting the focus. */
type EarlierLetters = {
  /**
   * How many characters to remove from the end of the note first. They were also typed in that field, but have since
   * been deleted there.
   */
  removed: number
  text: string
}

/**
 * Returns the text before the caret with the earlier letters added. `atFocus` is the text before the caret when the
 * page got the focus, and `current` is the text there now. If `current` is shorter, the person has pressed Backspace
 * since, to delete some of the earlier letters.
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
