import { collapseWhitespace } from '@fendles/core/ids/textFolding'

/** Controls, and marks that turn the direction of what stands around a name. */
const UNSEEN = /[\p{Cc}\u202a-\u202e\u2066-\u2069]+/gu

/** What a person sees of a text that a page has written. */
export function seenText(text: string): string {
  return collapseWhitespace(text.toWellFormed().replace(UNSEEN, ' '))
}
