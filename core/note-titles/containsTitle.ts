import { collapseWhitespace } from '../ids/textFolding'

/** Whether the text already contains the title. "Berlin" in a web address such as "/wiki/Berlin" doesn't count. */
export function containsTitle(body: string, title: string): boolean {
  const isWords = /[\p{L}\p{N}]/u.test(title) && !/https?:/i.test(title)
  if (!isWords) return collapseWhitespace(body).includes(collapseWhitespace(title))
  return wordsOnly(body.replace(/https?:\S+/gi, ' ')).includes(wordsOnly(title))
}

// "C", "C++" and "C#" are different words.
const WORD = /[\p{L}\p{M}\p{N}]+(?:[+#]+(?![\p{L}\p{N}]))?/gu

/** The words of a text with a space on each side, so that " Rain " isn't found in " Rainbow ". */
function wordsOnly(text: string): string {
  return ` ${(text.match(WORD) ?? []).join(' ')} `
}
