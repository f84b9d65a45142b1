/** Joins the parts of a row into sentences for screen readers. */
export function spoken(parts: readonly (string | null | undefined | false)[]): string {
  const spokenParts = parts.filter((part) => typeof part === 'string' && part !== '')
  return spokenParts.reduce<string>((text, part) => {
    if (text === '') return `${part}`
    // Text from a note often already ends with punctuation.
    return /[.!?…:]$/.test(text) ? `${text} ${part}` : `${text}. ${part}`
  }, '')
}
