export const FRACTION_GLYPHS: ReadonlyMap<string, readonly [over: number, under: number]> = new Map(
  [
    ['½', [1, 2]],
    ['⅓', [1, 3]],
    ['⅔', [2, 3]],
    ['¼', [1, 4]],
    ['¾', [3, 4]],
    ['⅕', [1, 5]],
    ['⅖', [2, 5]],
    ['⅗', [3, 5]],
    ['⅘', [4, 5]],
    ['⅙', [1, 6]],
    ['⅚', [5, 6]],
    ['⅛', [1, 8]],
    ['⅜', [3, 8]],
    ['⅝', [5, 8]],
    ['⅞', [7, 8]],
  ],
)

/** For use in a character class. */
export const GLYPHS = [...FRACTION_GLYPHS.keys()].join('')

/**
 * Joins a whole number and its fraction: "1 1/2", "1-1/2", "1 and 1/2". "1-1/2" can't be a range,
 * because 1/2 is less than 1.
 */
const JOINT = String.raw`(?:\s*[-‐‑–—&+]\s*|\s+(?:(?:and|und|et|y|e|i|en|og|och)\s+)?)`
/** "1/4th" and "¾th" */
const ORDINAL = String.raw`(?:\s?(?:th|rd|nd)s?\b)?`
const FRACTION = String.raw`\d+\s*[/⁄]\s*\d+${ORDINAL}`
const GLYPH = `[${GLYPHS}]${ORDINAL}`

/**
 * A number as recipes write it: "1 1/2", "1-½", "1/2", "1,5", ".5". A match never begins inside a row of digits, or
 * long rows would be searched again from each digit.
 */
export const WRITTEN_NUMBER = [
  String.raw`(?<!\d)\d+${JOINT}${FRACTION}`,
  String.raw`(?<!\d)${FRACTION}`,
  String.raw`(?<!\d)\d+(?:[.,]\d+|${JOINT}?${GLYPH})?`,
  String.raw`(?<![\w.,])\.\d+`,
  GLYPH,
].join('|')

/** Characters between the ends of a range. Pages use more kinds of dashes than keyboards have. */
export const TO_SIGNS = '[-‐‑‒–—−~～]'
/** Words between the ends of a range, in English, German, French, Spanish and Italian. */
export const TO_WORDS = 'to|or|bis|oder|à|ou|a|o'

const NUMBERS = new RegExp(WRITTEN_NUMBER, 'g')
const WITH_FRACTION = new RegExp(String.raw`^(?:(\d+)${JOINT})?(\d+)\s*[/⁄]\s*(\d+)$`)
/** "11/2 cups" means 1½ on pages that have lost the space. Nobody writes halves of eleven. */
const WITHOUT_SPACE = /^(\d+)(1\/2|[12]\/3|[13]\/4|[1357]\/8)$/
const WITH_GLYPH = new RegExp(`^(\\d*)(?!\\d).*([${GLYPHS}])$`)
const HAS_NUMERAL = new RegExp(`[0-9${GLYPHS}]`)

export function holdsNumeral(text: string): boolean {
  return HAS_NUMERAL.test(text)
}

export function numbersInWords(text: string): number[] {
  return Array.from(text.matchAll(NUMBERS), ([written]) => numberOf(written)).filter(
    Number.isFinite,
  )
}

/**
 * True for two numbers with a slash that aren't an amount, as in "80/20 beef" or "16/20 shrimp"
 * (16 to 20 of them weigh a pound).
 */
export function isRatio(written: string): boolean {
  const [, over = 0, under = 0] = /^(\d+)\/(\d+)$/.exec(written) ?? []
  return (
    under !== 0 &&
    !WITHOUT_SPACE.test(written) &&
    (Number(over) >= Number(under) || Number(under) > 16)
  )
}

/** Reads "10/12" leaves as 10–12 and "4/5" chillies as 4–5, because nobody counts in fifths and twelfths. */
export function countedRange(written: string): string | null {
  const [, lower, upper] = /^([2-9]|\d\d)\/(\d+)$/.exec(written) ?? []
  const isPart = /^(?:2\/3|3\/4|[357]\/8)$/.test(written)
  return Number(lower) < Number(upper) && !isPart && !isRatio(written) ? `${lower}-${upper}` : null
}

function numberOf(written: string): number {
  const plain = written.replace(/\s?[a-z]+$/i, '')
  const spaced = plain.replace(WITHOUT_SPACE, '$1 $2')
  const [, whole = 0, over, under] = WITH_FRACTION.exec(spaced) ?? []
  if (over !== undefined) return Number(whole) + Number(over) / Number(under)
  const [, before = 0, glyph = ''] = WITH_GLYPH.exec(plain) ?? []
  const [part, parts] = FRACTION_GLYPHS.get(glyph) ?? []
  if (part !== undefined && parts !== undefined) return Number(before) + part / parts
  return Number(written.replace(/^([1-9]\d{0,2}),(?=\d{3}$)/, '$1').replace(',', '.'))
}

/**
 * The factor that corrects a number in European notation. "1.500 g" was read as 1.5 but means 1500, because nobody
 * weighs so exactly. "1,250 kg" was read as 1250 but means 1.25.
 */
export function europeanNotationFactor(written: string, unit: string): number {
  if (/^[1-9]\d{0,2}\.\d{3}(?!\d)/.test(written) && /^(?:g|ml)$/.test(unit)) return 1000
  return /^[1-9]\d{0,2},\d{3}(?!\d)/.test(written) && /^(?:kg|l)$/.test(unit) ? 1 / 1000 : 1
}
