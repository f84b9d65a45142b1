/** What the person typed in another field while the page was getting the focus. */
type EarlierLetters = {
  /** The number of letters at the end of the note that came from that field, but have been deleted there since. */
  removed: number
  text: string
}

/**
 * Adds the earlier letters to `atFocus`, the note's text when the page got the focus. `current` is what is left of that
 * text if the person has pressed Backspace since. Each Backspace then removes the last character of the result instead.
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
