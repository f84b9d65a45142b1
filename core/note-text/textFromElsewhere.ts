/**
 * Cleans up text from other programs:
 * - "\r\n" becomes "\n". Text typed at the end of such a line could end up between the two characters,
 *   on a line of its own.
 * - So do the characters that presentations and word processors write for a new line within a paragraph. Notes would
 *   show them as a space or a box.
 * - Other control characters are removed. Word processors write some around the fields of a form. In browsers, lists
 *   would show a note only up to its first NUL character.
 * - No-break spaces between words become spaces. Some programs write no others, and notes would break such lines within
 *   words. They stay after numbers and beside French punctuation: "10 km", "Oui !".
 * - Soft hyphens are removed. Many web pages put them into long words, and searches wouldn't find those words.
 */
export function textFromElsewhere(text: string): string {
  return text
    .replace(/\r\n?|[\v\f\u0085\u2028\u2029]/g, '\n')
    .replace(/(?![\t\n])[\p{Cc}\u00ad]/gu, '')
    .replace(/(?<=[^\s\d«>])\u00a0(?=[^\s»!?:;<])/g, ' ')
}
