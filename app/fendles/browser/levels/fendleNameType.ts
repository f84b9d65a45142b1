import { families, trackingPx } from '@fendles/design/type/typography'

/** From the largest on. */
const SIZES = [
  { fontSize: 30, lineHeight: 36 },
  { fontSize: 26, lineHeight: 32 },
  { fontSize: 21, lineHeight: 26 },
] as const

/** Of the font size, for a letter of common width. */
const LETTER_WIDTH = 0.54

/**
 * A name is as large as it can be on one line, or on two lines that break between words. `width` is
 * the room for it in text of normal size.
 */
export function fendleNameType(name: string, width: number) {
  const [large, long, compact] = SIZES
  const fits = (text: string, { fontSize }: { fontSize: number }) =>
    text.length * LETTER_WIDTH * fontSize <= width
  if (fits(name, large)) return typeOf(large)
  return typeOf(name.split(/\s+/).every((word) => fits(word, long)) ? long : compact)
}

function typeOf({ fontSize, lineHeight }: (typeof SIZES)[number]) {
  const letterSpacing = trackingPx(fontSize)
  return { fontFamily: families.chivo, fontSize, lineHeight, letterSpacing }
}
