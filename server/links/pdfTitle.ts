import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { getDocumentProxy } from 'unpdf'
import { joinSpacedLetters, mendLetters } from '../files/reading/mendText'

/** On posters and in forms, the largest text can be much longer than a title. */
const MAX_TITLE_LENGTH = 200

/**
 * Returns the largest text on the first page, which is the title of most papers and slides. Null if all text has the
 * same size, or if there is smaller text in between. The title in the properties of a PDF is often missing, or the name
 * of a program.
 */
export async function titleOfPdf(bytes: Uint8Array): Promise<string | null> {
  const pdf = await getDocumentProxy(bytes, { verbosity: 0 })
  const { items } = await (await pdf.getPage(1)).getTextContent()
  // Preprint servers print their own name sideways, in larger letters than the title.
  const pieces = items.filter((item) => 'str' in item).filter(({ transform: [, up] }) => up === 0)
  const sizes = pieces.filter(isPrinted).map(({ height }) => height)
  const size = sizes.reduce((largest, height) => Math.max(largest, height), 0)
  const isLarge = (piece: Piece) => isPrinted(piece) && piece.height > 0.95 * size
  const isSmall = (piece: Piece) => isPrinted(piece) && !isLarge(piece)
  const together = pieces.slice(pieces.findIndex(isLarge), pieces.findLastIndex(isLarge) + 1)
  if (together.some(isSmall) || !pieces.some(isSmall)) return null
  const words = together.map(({ str, hasEOL }) => (hasEOL ? `${str} ` : str)).join('')
  const title = collapseWhitespace(mendLetters(joinSpacedLetters(words)))
  return title.length <= MAX_TITLE_LENGTH && /\p{L}{2}/u.test(title) ? title : null
}

type Piece = { str: string; height: number }

const isPrinted = ({ str }: Piece) => str.trim() !== ''
