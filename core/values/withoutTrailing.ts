/**
 * Takes these characters off the end. The pattern for it, "[…]+$", would search a long run inside
 * the text once for each of its characters.
 */
export function withoutTrailing(text: string, characters: string): string {
  let end = text.length
  while (end > 0 && characters.includes(text.charAt(end - 1))) end--
  return text.slice(0, end)
}
