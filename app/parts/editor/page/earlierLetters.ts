type EarlierLetters = {
  /** So many of the words' last letters were deleted again. */
  removed: number
  text: string
}

/**
 * What stands before the caret once letters have come in that were typed before the page had the
 * focus. Whoever deleted since meant the last of these, which the page didn't have yet.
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
