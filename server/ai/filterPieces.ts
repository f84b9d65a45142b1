/** Matches where a link may begin. If there is none, matches the last word, which may be the beginning of "https:". */
const MAY_BE_LINK =
  /https?\\?:|www\.|!?\[(?![^[\]]*\][^(:])|\](?:\(|$)|!$|<(?:[a-z]|$)|^[\s>]*\||(?<![a-z:\\])[a-z:\\]*$/i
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
  try {
    for await (const piece of pieces) {
      held += piece
      const end = held.lastIndexOf(held.length > MAX_HELD_LENGTH ? ' ' : '\n') + 1
      const complete = filter(held.slice(0, end))
      held = held.slice(end)
      const words = held.slice(0, held.search(MAY_BE_LINK))
      held = held.slice(words.length)
      if (complete + words !== '') yield complete + words
    }
  } finally {
    // Also if the text breaks off, because people keep what was written so far.
    if (held !== '') yield filter(held)
  }
}
