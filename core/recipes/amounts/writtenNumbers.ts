/** The fractions that are one character. */
export const FRACTION_GLYPHS: ReadonlyMap<string, readonly [over: number, under: number]> = new Map(
  [
    ['½', [1, 2]],
    ['⅓', [1, 3]],
    ['⅔', [2, 3]],
    ['¼', [1, 4]],
    ['¾', [3, 4]],
    ['⅛', [1, 8]],
    ['⅜', [3, 8]],
    ['⅝', [5, 8]],
    ['⅞', [7, 8]],
  ],
)

/** All of them, as the inside of a character class. */
export const GLYPHS = [...FRACTION_GLYPHS.keys()].join('')

/**
 * A number as a recipe writes it: "1 1/2", "1/2", "1,5", "1 ½". It never begins inside a row of
 * digits, or a long row of them would be read anew from each.
 */
export const WRITTEN_NUMBER = [
  String.raw`(?<!\d)\d+\s+\d+\s*/\s*\d+`,
  String.raw`(?<!\d)\d+\s*/\s*\d+`,
  String.raw`(?<!\d)\d+(?:[.,]\d+)?(?:\s*[${GLYPHS}])?`,
  `[${GLYPHS}]`,
].join('|')

const HAS_NUMERAL = new RegExp(`[0-9${GLYPHS}]`)

export function holdsNumeral(text: string): boolean {
  return HAS_NUMERAL.test(text)
}
