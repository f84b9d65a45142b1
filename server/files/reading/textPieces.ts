import type { getDocumentProxy } from 'unpdf'

export type Page = Awaited<ReturnType<Awaited<ReturnType<typeof getDocumentProxy>>['getPage']>>
export type TextPiece = Extract<
  Awaited<ReturnType<Page['getTextContent']>>['items'][number],
  { hasEOL: boolean }
>

/** What PDF.js returns for a glyph without a Unicode character: the glyph's number in its font. */
const NAMELESS = /(?!\s)\p{Cc}/gu
/** Fonts name ligatures after their letters: "t_i". */
const LIGATURE_NAME = /^\p{L}(?:_\p{L})+$/u

/**
 * Returns the text of a page as stored, with ligatures as letters. PDF.js only knows ligatures that have a Unicode
 * character, such as "fi", so words with others would lack letters: "informaon".
 */
export async function textPieces(page: Page): Promise<TextPiece[]> {
  const { items } = await page.getTextContent()
  const pieces = items.filter((item) => 'str' in item)
  const fonts = new Set(
    pieces.filter(({ str }) => str.search(NAMELESS) >= 0).map(({ fontName }) => fontName),
  )
  // Reading text doesn't load the names of glyphs, but preparing to draw the page does.
  if ([...fonts].some((font) => !page.commonObjs.has(font))) await page.getOperatorList()
  return pieces.map((piece) => {
    if (!fonts.has(piece.fontName) || !page.commonObjs.has(piece.fontName)) return piece
    const font: { differences?: Map<number, string> } = page.commonObjs.get(piece.fontName)
    const lettersOf = (sign: string) => {
      const name = font.differences?.get(sign.charCodeAt(0)) ?? ''
      return LIGATURE_NAME.test(name) ? name.replaceAll('_', '') : sign
    }
    return { ...piece, str: piece.str.replace(NAMELESS, lettersOf) }
  })
}
