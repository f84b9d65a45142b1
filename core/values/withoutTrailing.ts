/**
 * Removes trailing characters that are in `characters`. A regular expression such as `/[.,]+$/` would take quadratic
 * time on a text with a long run of dots in the middle.
 */
export function withoutTrailing(text: string, characters: string): string {
  let end = text.length
  while (end > 0 && characters.includes(text.charAt(end - 1))) end--
  return text.slice(0, end)
}
