/**
 * Cleans up text from other programs. Notes use only "\n", because text typed after a "\r" would get a line of its
 * own. Two invisible characters are removed: in browsers, a NUL ends the note's text in lists; and soft hyphens,
 * which many web pages put into long words, prevent searches from finding them.
 */
export function textFromElsewhere(text: string): string {
  return text.replace(/\r\n?/g, '\n').replace(/[\0\u00ad]/g, '')
}
