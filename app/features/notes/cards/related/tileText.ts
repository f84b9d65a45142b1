import { resolveDisplayTitle, type TitledNote } from '@fendles/core/note-titles/displayTitle'
import { cutText } from '@fendles/core/values/cutText'

/** About as much text as fits into four short lines. */
const MAX_TILE_LENGTH = 64
/** The longest part of a word that fits into a narrow line. */
const MAX_PIECE_LENGTH = 7
const SOFT_HYPHEN = '\u00ad'

/** Shown instead of a picture on the small tile of a related note. */
export function tileText(note: TitledNote): string {
  const { text, source, secondary } = resolveDisplayTitle(note)
  // A note without a title is named after its first words, so its text starts with the name. Other names aren't part of
  // the text, and the row shows them already.
  const words = source === 'content' && secondary ? `${text} ${secondary}` : (secondary ?? text)
  return withHyphenPoints(cutAtWord(words, MAX_TILE_LENGTH))
}

function cutAtWord(text: string, length: number): string {
  if (text.length <= length) return text
  const end = text.lastIndexOf(' ', length)
  return end > length / 2 ? text.slice(0, end).trimEnd() : cutText(text, length).trimEnd()
}

const ADDRESS_OR_HANDLE = /[/@]|\p{L}\.\p{L}/u
const LONG_WORD = /(?:[\p{Script=Latin}\p{Script=Greek}\p{Script=Cyrillic}]\p{M}*){9,}/gu

/** Inserts soft hyphens into long words, because the system doesn't hyphenate them. */
export function withHyphenPoints(text: string): string {
  return text.replace(/\S+/g, (word) =>
    ADDRESS_OR_HANDLE.test(word) ? word : word.replace(LONG_WORD, inPieces),
  )
}

function inPieces(word: string): string {
  const letters = word.match(/\P{M}\p{M}*/gu) ?? []
  const count = Math.ceil(letters.length / MAX_PIECE_LENGTH)
  const startOf = (piece: number) => Math.round((piece * letters.length) / count)
  return Array.from({ length: count }, (_, piece) =>
    letters.slice(startOf(piece), startOf(piece + 1)).join(''),
  ).join(SOFT_HYPHEN)
}
