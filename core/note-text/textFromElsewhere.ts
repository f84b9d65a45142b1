/**
 * Lines end with "\n" alone in a note: typed behind a "\r", words would get a line of their own. Of the
 * signs that nobody sees, a NUL ends the whole note in a browser's lists, and a soft hyphen, which many
 * pages have in long words, keeps a search from finding these.
 */
export function textFromElsewhere(text: string): string {
  return text.replace(/\r\n?/g, '\n').replace(/[\0\u00ad]/g, '')
}
