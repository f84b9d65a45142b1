type EarlierLetters = {
  /** How many of the text's last characters were deleted. */
  removed: number
  text: string
}

/**
 * While the page is getting the focus, another field receives what the person types. Returns the text before the caret
 * with those characters added. `atFocus` is the text before the caret when the page got the focus, and `now` is the
 * current one. If `now` is shorter, the person has pressed Backspace since, to delete what they typed in the other
 * field.
 */
export function withEarlierLetters(
  atFocus: string,
  now: string,
  { removed, text }: EarlierLetters,
): string {
  const typed = [...(atFocus.slice(0, Math.max(0, atFocus.length - removed)) + text)]
  const deletedSince = Math.max(0, [...atFocus].length - [...now].length)
  return typed.slice(0, Math.max(0, typed.length - deletedSince)).join('')
}
