/**
 * Cleans up text from other programs:
 * - "\r\n" becomes "\n". Text typed at the end of such a line could end up between the two characters,
 *   on a line of its own.
 * - NUL characters are removed. In browsers, lists would show a note only up to its first NUL character.
 * - Soft hyphens are removed. Many web pages put them into long words, and searches wouldn't find those words.
 */
export function textFromElsewhere(text: string): string {
  return text.replace(/\r\n?/g, '\n').replace(/[\0\u00ad]/g, '')
}
