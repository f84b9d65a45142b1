/** What a screen reader says for a row: its parts as sentences, without those that are empty. */
export function spoken(parts: readonly (string | null | undefined | false)[]): string {
  const said = parts.filter((part) => typeof part === 'string' && part !== '')
  return said.reduce<string>((text, part) => {
    if (text === '') return `${part}`
    // The words of a note often end as a sentence does.
    return /[.!?…:]$/.test(text) ? `${text} ${part}` : `${text}. ${part}`
  }, '')
}
