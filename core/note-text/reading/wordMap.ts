import { type LeafToken, leavesOfLine } from './leafTokens'
import { piecesAtReferences } from './whiteSpaceReferences'

/** The visible text of a line, with the source range of each character. */
export type WordMap = {
  shown: string
  /** One entry for each character, and a final one for the end of the last character. */
  from: number[]
  to: number[]
}

/** Represents an object within text, such as an image. */
export const OBJECT_CHARACTER = '\ufffc'

const LINE_BREAK_TAG = /^<br\s*\/?>$/i

export function mapWords(text: string, { tableCell = false } = {}): WordMap {
  if (!tableCell || !text.includes('\\|')) return mapLine(text, tableCell)
  const { unescaped, offsets } = withoutBarEscapes(text)
  const { shown, from, to } = mapLine(unescaped, tableCell)
  const offsetOf = (offset: number) => offsets[offset] ?? text.length
  return { shown, from: from.map(offsetOf), to: to.map(offsetOf) }
}

function mapLine(text: string, tableCell: boolean): WordMap {
  const mapper = new WordMapper(tableCell)
  for (const leaf of leavesOfLine(text)) mapper.add(leaf)
  const { shown, from, to } = mapper
  return { shown, from: [...from, to.at(-1) ?? 0], to }
}

/** In a cell, escaped "|" characters are unescaped before parsing, even in code. */
function withoutBarEscapes(text: string): { unescaped: string; offsets: number[] } {
  const offsets: number[] = []
  let unescaped = ''
  for (let at = 0; at < text.length; at++) {
    offsets.push(at)
    if (text.startsWith('\\|', at)) at++
    unescaped += text.charAt(at)
  }
  return { unescaped, offsets }
}

class WordMapper {
  shown = ''
  readonly from: number[] = []
  readonly to: number[] = []
  readonly #tableCell: boolean

  constructor(tableCell: boolean) {
    this.#tableCell = tableCell
  }

  add({ token: { type, raw, text = '' }, offset }: LeafToken): void {
    switch (type) {
      case 'codespan':
        // The lexer may have removed a space at both ends.
        this.#addEach(text, offset + (raw.length - text.length) / 2)
        return
      case 'escape':
        this.#addOne(text, offset, raw.length)
        return
      case 'image':
        this.#addOne(OBJECT_CHARACTER, offset, raw.length)
        return
      case 'br':
        this.#addOne('\n', offset, raw.length)
        return
      case 'text':
        this.#addWords(raw, offset)
        return
      default:
        if (this.#tableCell && LINE_BREAK_TAG.test(raw)) this.#addOne('\n', offset, raw.length)
        else this.#addEach(raw, offset)
    }
  }

  #addWords(text: string, start: number): void {
    let offset = start
    for (const { raw, shown } of piecesAtReferences(text, { tableCell: this.#tableCell })) {
      if (raw === shown) this.#addEach(raw, offset)
      else this.#addOne(shown, offset, raw.length)
      offset += raw.length
    }
  }

  #addEach(text: string, offset: number): void {
    for (let at = 0; at < text.length; at++) this.#addOne(text.charAt(at), offset + at, 1)
  }

  #addOne(character: string, offset: number, length: number): void {
    this.shown += character
    this.from.push(offset)
    this.to.push(offset + length)
  }
}
