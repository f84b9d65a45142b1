type WrittenPiece = { raw: string; shown: string }

/** Markdown drops white space at the edges of a line, so notes contain one of these references instead. */
const CHARACTERS = new Map([
  ['&#32;', ' '],
  ['&#9;', '\t'],
  ['&#10;', '\n'],
  ['&#13;', '\r'],
])
const IN_WORDS = /(&#(?:32|9);)/g
/** In table cells, line breaks are written as references too. */
const IN_CELL = /(&#(?:32|9|10|13);)/g

const CODE_OR_REFERENCE = /``[^`]+``|`[^`]+`|(?<=(?<!\\)(?:\\\\)*)&#(?:32|9);/g

/** Decodes references in unparsed Markdown. Leaves code and escaped references alone. */
export function readWhitespaceReferences(text: string): string {
  if (!text.includes('&#')) return text
  return text.replace(CODE_OR_REFERENCE, characterOf)
}

/** Decodes references to white space. All others, such as "&#38;", are plain text. */
export function readReferences(text: string, { tableCell }: { tableCell: boolean }): string {
  if (!text.includes('&#')) return text
  return text.replace(tableCell ? IN_CELL : IN_WORDS, characterOf)
}

export function piecesAtReferences(text: string, { tableCell = false } = {}): WrittenPiece[] {
  if (!text.includes('&#')) return [{ raw: text, shown: text }]
  return text.split(tableCell ? IN_CELL : IN_WORDS).map((raw, index) => {
    const isReference = index % 2 === 1
    return { raw, shown: isReference ? characterOf(raw) : raw }
  })
}

function characterOf(reference: string): string {
  return CHARACTERS.get(reference) ?? reference
}
