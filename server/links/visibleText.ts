import { collapseWhitespace } from '@fendles/core/ids/textFolding'

/** Control characters, and marks that change the writing direction of the text around a name. */
const INVISIBLE = /[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu

export function visibleText(text: string): string {
  return collapseWhitespace(text.toWellFormed().replace(INVISIBLE, ' '))
}
