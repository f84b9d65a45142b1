/**
 * Cleans up text from other programs. Replaces "\r", because text typed after it would start a new line. Removes NUL
 * characters, because lists in browsers would show a note only up to the first one. Removes soft hyphens, which many
 * web pages put into long words, because searches wouldn't find those words.
 */
export function textFromElsewhere(text: string): string {
  return text.replace(/\r\n?/g, '\n').replace(/[\0\u00ad]/g, '')
}
