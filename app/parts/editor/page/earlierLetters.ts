type EarlierLetters = {
  /** How many of the text's last characters were deleted. */
  removed: number
  text: string
}

/**
 * Returns the text before the caret after inserting what was typed before the page had the focus. If the person has
 * deleted characters since, they meant the last of these, which the page didn't have yet.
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
