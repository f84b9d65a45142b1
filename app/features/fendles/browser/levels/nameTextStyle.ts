import { families, trackingPx } from '@fendles/design/type/typography'

/** Largest first. */
const SIZES = [
  { fontSize: 30, lineHeight: 36 },
  { fontSize: 26, lineHeight: 32 },
  { fontSize: 21, lineHeight: 26 },
] as const

/** The width of most letters, relative to the font size. */
const LETTER_WIDTH = 0.57
const OTHER_WIDTHS = [
  [/[MWmw]/, 0.9],
  [/[A-Z]/, 0.65],
  [/[fijlt ’-]/, 0.33],
] as const

/**
 * Chooses the font size for a name: the largest if the name fits on one line, the middle one if every word fits on a
 * line, and otherwise the smallest. `width` is the available width divided by the text scale.
 */
export function nameTextStyle(name: string, width: number) {
  const [large, medium, small] = SIZES
  const fits = (text: string, { fontSize }: { fontSize: number }) =>
    widthOf(text) * fontSize <= width
  if (fits(name, large)) return typeOf(large)
  return typeOf(name.split(/\s+/).every((word) => fits(word, medium)) ? medium : small)
}

function typeOf({ fontSize, lineHeight }: (typeof SIZES)[number]) {
  const letterSpacing = trackingPx(fontSize)
  return { fontFamily: families.chivo, fontSize, lineHeight, letterSpacing }
}

function widthOf(text: string): number {
  const letterWidth = (letter: string) =>
    OTHER_WIDTHS.find(([letters]) => letters.test(letter))?.[1] ?? LETTER_WIDTH
  // Most emoji count as two letters, which is about their width.
  return text.split('').reduce((width, letter) => width + letterWidth(letter), 0)
}
