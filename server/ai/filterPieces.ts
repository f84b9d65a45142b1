/**
 * Matches where a link may begin, or a highlight, underline or emphasis, whose end may follow an address. Includes the
 * letters before it, because they could form an address with what is left of the link. At the end, "ht" may become "http:".
 */
const MAY_BE_LINK =
  /(?<![a-z:\\])[a-z:\\]*(?:https?\\?:|www\.|!?\[(?![^[\]]*\][^(:])|\](?:\(|$)|!$|<(?:[a-z]|$)|([=+])(?:\1|$)|(?:h|ht|htt|https?|w{1,3}|[:\\])$)|(?<![a-z\d])_|$/i
/** The start of a table row, where "|" ends an address. */
const MAY_BE_ROW = /^[\s>]*(?:\||$)/
/** The address of this link may follow on the next line. */
const OPEN_LINK = /\]\([\s>]*$/
/** If a line is longer, its complete words are sent. Otherwise nobody would notice a model that never stops writing. */
const MAX_HELD_LENGTH = 2000

/**
 * Applies `filter` to a text while it is streamed. Once a link may have begun, the rest of its line is held back until
 * the line is complete.
 */
export async function* filterPieces(
  pieces: AsyncIterable<string>,
  filter: (text: string) => string,
): AsyncGenerator<string> {
  let held = ''
  let isMidLine = false
  try {
    for await (const piece of pieces) {
      held += piece
      const wholeEnd = held.lastIndexOf(held.length > MAX_HELD_LENGTH ? ' ' : '\n') + 1
      const end = endOfClosedLinks(held, wholeEnd)
      if (end > 0) isMidLine = held[end - 1] !== '\n'
      const complete = filter(held.slice(0, end))
      held = held.slice(end)
      const isRow = !isMidLine && MAY_BE_ROW.test(held)
      const words: string = isRow ? '' : held.slice(0, held.search(MAY_BE_LINK))
      isMidLine ||= words !== ''
      held = held.slice(words.length)
      if (complete + words !== '') yield complete + words
    }
  } finally {
    // Also if the text breaks off, because people keep what was written so far.
    if (held !== '') yield filter(held)
  }
}

/** Where the text can be cut without separating a link from its address. */
function endOfClosedLinks(text: string, end: number): number {
  const openLink = text.slice(0, end).search(OPEN_LINK)
  // The line before may end in another open link.
  return openLink < 0 ? end : endOfClosedLinks(text, text.lastIndexOf('\n', openLink) + 1)
}
