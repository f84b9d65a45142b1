type Neighbours = { before: string; after: string }

const SUPERSCRIPT = characterMap(
  '0123456789+-−–=()abcdefghijklmnoprstuvwxyzMT',
  '⁰¹²³⁴⁵⁶⁷⁸⁹⁺⁻⁻⁻⁼⁽⁾ᵃᵇᶜᵈᵉᶠᵍʰⁱʲᵏˡᵐⁿ°ᵖʳˢᵗᵘᵛʷˣʸᶻᴹᵀ',
)
const SUBSCRIPT = characterMap(
  '0123456789+-−–=()aehijklmnoprstuvx',
  '₀₁₂₃₄₅₆₇₈₉₊₋₋₋₌₍₎ₐₑₕᵢⱼₖₗₘₙₒₚᵣₛₜᵤᵥₓ',
)

/** Text that can't be mistaken for an exponent: "st" in "1st", "®", or "[1]" after a quotation. */
const NO_EXPONENT = /^(?:[\p{L}\s.°]{2,}|[^\p{L}\d+−–-]*|\[.*\])$/u
const LONE_LETTER = /(?<![\p{L}\d])\p{L}$/u

/**
 * Writes superscript in plain text, so that 10⁶ doesn't become 106. Before a slash, a number is
 * part of a fraction: "1<sup>1</sup>/2" becomes "1 1/2".
 */
export function superscriptText(text: string, { before, after }: Neighbours): string {
  if (/^\d+$/.test(text) && /^\s*[/⁄]/.test(after)) return /\d$/.test(before) ? ` ${text}` : text
  const isPower = LONE_LETTER.test(before) && /^\p{L}+$/u.test(text)
  if (NO_EXPONENT.test(text) && !isPower) return text
  return replaceAll(text, SUPERSCRIPT) ?? `^(${text})`
}

/**
 * Writes subscript in plain text if it would change a number or a formula otherwise, as in "101₂"
 * and "xₙ₊₁". "CO2" keeps its normal digit, because searching for it wouldn't find "CO₂".
 */
export function subscriptText(text: string, { before, after }: Neighbours): string {
  const touchesNumber = /\d$/.test(before) || /^\d/.test(after)
  if (!(touchesNumber && /\d/.test(text)) && !/[+−–-]/.test(text)) return text
  return replaceAll(text, SUBSCRIPT) ?? `_(${text})`
}

function characterMap(from: string, to: string): ReadonlyMap<string, string> {
  return new Map(Array.from(from, (character, index) => [character, to.charAt(index)]))
}

/** Null if a letter or sign has no replacement. */
function replaceAll(text: string, characters: ReadonlyMap<string, string>): string | null {
  const replaced = Array.from(text, (character) =>
    /[\s,]/.test(character) ? character : characters.get(character),
  )
  return replaced.includes(undefined) ? null : replaced.join('')
}
