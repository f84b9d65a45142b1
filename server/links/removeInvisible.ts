import { collapseWhitespace } from '@fendles/core/ids/textFolding'

/** Control characters, and marks that change the direction of the text after them. */
const INVISIBLE = /[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu

export function removeInvisible(text: string): string {
  return collapseWhitespace(text.toWellFormed().replace(INVISIBLE, ' '))
}
