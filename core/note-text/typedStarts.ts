/** A number at the start of a line that may be part of the text, as in "24. Dezember" or "2026.". */
export const TYPED_NUMBER = /^\s*\d+[.)](?:\s+|$)/

/** A ">" that is part of the text and doesn't begin a quote, as in ">5 kg" or ">:(". */
export const TYPED_QUOTE_MARKER = /^ {0,3}>+(?=[\d:;_=])/

const TASK_WITHOUT_DASH = /^[ \t]*(?=\[[ x]\] +\S)/gim

/** Turns "[ ] Call Tom" into "- [ ] Call Tom", because notes only show a box if the line is a list item. */
export const addMissingDashes = (text: string) => text.replace(TASK_WITHOUT_DASH, '$&- ')

const MAYBE_SIGNS = /^[-+][ \t]+\d/m
/** Adjacent lines that begin with "-" or "+", including a last one that has no text yet. */
const SIGNED_LINES = /^[-+*][ \t]+.*(?:\n[-+*][ \t].*)*/gm
const AMOUNTS = /^(?:[-+][ \t]+(?:\d.*)?(?:\n|$))+$/
const TEMPERATURES = /^(?:-[ \t]+\d+(?:[.,]\d+)?[ \t]?[°℃℉].*(?:\n|$))+$/

/**
 * The offsets of each "+" and "-" that is a sign and doesn't begin a list item, as in "- 5 °C", or "+ 12.50 sold lamp"
 * above "- 20 deposit". "- 200 g flour" is an item. All code that recognizes lists asks this function.
 */
export function signsIn(text: string): number[] {
  if (!MAYBE_SIGNS.test(text)) return []
  return [...text.matchAll(SIGNED_LINES)].flatMap(({ 0: lines, index }) => {
    const isSum = AMOUNTS.test(lines) && /^\+[ \t]+\d/m.test(lines)
    if (!isSum && !TEMPERATURES.test(lines)) return []
    return [...lines.matchAll(/^/gm)].map((line) => index + line.index)
  })
}

export const beginsWithSign = (line: string) => signsIn(line.trimStart()).length > 0
