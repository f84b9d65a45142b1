import type { HeldBlockKind, HeldMap, HeldRange, LinkAnnotation } from './heldText'

export type DraftBlock = HeldRange & { kind: HeldBlockKind }
/**
 * A range of the draft, and the range of the source that it came from. If both have the same length, their characters
 * correspond one to one.
 */
type DraftMap = HeldRange & Pick<HeldMap, 'kind' | 'stored'>
export type DraftAnnotation = LinkAnnotation & { range: HeldRange }

class UnmappedMarkdownError extends Error {
  override name = 'UnmappedMarkdownError'
}

export function throwUnmapped(): never {
  throw new UnmappedMarkdownError()
}

/** Builds a readable text by going through the source and keeping, replacing or dropping each character. */
export class Draft {
  readonly blocks: DraftBlock[] = []
  readonly maps: DraftMap[] = []
  readonly annotations: DraftAnnotation[] = []
  readonly #source: string
  #position = 0
  #end: number
  readonly #pieces: string[] = []
  #length = 0

  constructor(source: string) {
    this.#source = source
    this.#end = source.length
  }

  get text(): string {
    return this.#pieces.join('')
  }

  get rest(): string {
    return this.#source.slice(this.#position, this.#end)
  }

  /** Runs a step that must consume exactly this many characters of the source. */
  within(length: number, write: () => void): void {
    const outerEnd = this.#end
    const end = this.#position + length
    if (end > outerEnd) throwUnmapped()
    this.#end = end
    write()
    if (this.#position !== end) throwUnmapped()
    this.#end = outerEnd
  }

  keep(length = this.#end - this.#position): void {
    this.#write('text', this.rest.slice(0, length), length)
  }

  drop(length = this.#end - this.#position): void {
    this.#write('removed_syntax', '', length)
  }

  keepMatch(pattern: RegExp): void {
    this.keep(this.#lengthOf(pattern))
  }

  dropMatch(pattern: RegExp): boolean {
    const length = this.#lengthOf(pattern)
    this.drop(length)
    return length > 0
  }

  replace(length: number, text: string): void {
    this.#write('text', text, length)
  }

  /** Adds text that has no counterpart in the source. */
  add(text: string): void {
    this.#write('structural', text, 0)
  }

  block(kind: HeldBlockKind, write: () => void): void {
    const start = this.#length
    write()
    if (this.#length > start) this.blocks.push({ kind, start, end: this.#length })
  }

  /** Runs a step for each line and turns the line feed after it into a separator. */
  eachLine(writeLine: (line: string, index: number) => void): void {
    for (let index = 0; this.#position < this.#end; index++) {
      const lineFeed = this.#source.indexOf('\n', this.#position)
      const end = lineFeed === -1 ? this.#end : Math.min(lineFeed, this.#end)
      const line = this.#source.slice(this.#position, end)
      this.within(line.length, () => writeLine(line, index))
      this.block('separator', () => this.keepMatch(/^\n/))
    }
  }

  /**
   * Runs a step, then makes a block of each line that it wrote. `lineEnd` needs a capturing group: `split` then returns
   * the line ends too, and they become separators.
   */
  blockOfEachLine(kind: HeldBlockKind, lineEnd: RegExp, write: () => void): void {
    const firstPiece = this.#pieces.length
    let start = this.#length
    write()
    const lines = this.#pieces.slice(firstPiece).join('').split(lineEnd)
    lines.forEach((line, index) => {
      const end = start + line.length
      if (line) this.blocks.push({ kind: index % 2 === 0 ? kind : 'separator', start, end })
      start = end
    })
  }

  annotate(annotation: LinkAnnotation, write: () => void): void {
    const start = this.#length
    write()
    this.annotations.push({ ...annotation, range: { start, end: this.#length } })
  }

  /** Runs a step and undoes it if some of the Markdown can't be mapped. Returns whether it succeeded. */
  attempt(write: () => void): boolean {
    const [position, end, length] = [this.#position, this.#end, this.#length]
    const lists = [this.#pieces, this.blocks, this.maps, this.annotations]
    const lengths = lists.map((list) => list.length)
    try {
      write()
      return true
    } catch (error) {
      if (!(error instanceof UnmappedMarkdownError)) throw error
      this.#position = position
      this.#end = end
      this.#length = length
      for (const [index, list] of lists.entries()) list.splice(lengths[index] ?? 0)
      return false
    }
  }

  #lengthOf(pattern: RegExp): number {
    return pattern.exec(this.rest)?.[0].length ?? 0
  }

  #write(kind: HeldMap['kind'], text: string, sourceLength: number): void {
    const stored = { start: this.#position, end: this.#position + sourceLength }
    if (stored.end > this.#end || stored.end < stored.start) throwUnmapped()
    if (text === '' && sourceLength === 0) return
    const [start, end] = [this.#length, this.#length + text.length]
    this.maps.push({ kind, start, end, stored: kind === 'structural' ? null : stored })
    if (text) this.#pieces.push(text)
    this.#length = end
    this.#position = stored.end
  }
}
