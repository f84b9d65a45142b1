import type { Block, HeadingBlock, Inline, QuoteBlock } from '../document'
import { writeLine } from '../lines/lineWriter'
import type { WriteContext } from '../lines/writeContext'
import {
  isBlankAt,
  isBlankBlock,
  isListLike,
  isNonEmptyParagraph,
  needsBlankLineBetween,
} from '../separators'
import { codeLines } from './codeLines'
import { renderLineRun } from './lineRuns'
import { escapeRun } from './lineStartEscapes'
import { type ListMarker, listLines, pickMarker } from './listWriter'
import type { SerializeDetail, SerializedBlocks, TextSpot } from './serializedBlocks'
import { tableLines } from './tableWriter'

/** Writes the blocks of a note in order, because each depends on the ones before it. */
export class BlockListWriter {
  readonly #blocks: readonly Block[]
  readonly #context: WriteContext
  readonly #detail: SerializeDetail | undefined
  readonly #lines: string[] = []
  readonly #ranges: SerializedBlocks['ranges'] = []
  #next = 0
  /** The last non-blank block, with its marker if it is a list. */
  #last: { block: Block; marker?: string } | undefined

  constructor(blocks: readonly Block[], context: WriteContext, detail?: SerializeDetail) {
    this.#blocks = blocks
    this.#context = context
    this.#detail = detail
    if (detail) {
      detail.separated ??= []
      detail.spots ??= []
    }
  }

  get isDone(): boolean {
    return this.#next >= this.#blocks.length
  }

  get written(): SerializedBlocks {
    return { lines: this.#lines, ranges: this.#ranges }
  }

  write(): SerializedBlocks {
    while (!this.isDone) this.writeNext()
    return this.written
  }

  /** Writes the next block, or a whole run of paragraphs. Returns all lines so far. */
  writeNext(): readonly string[] {
    const index = this.#next
    const block = this.#blocks[index]
    if (!block) return this.#lines
    const from = this.#lines.length
    if (isBlankBlock(block)) {
      this.#lines.push('')
    } else {
      this.#separate(block, index)
      if (block.type === 'paragraph') {
        this.#next += this.#writeRun(index, from)
        return this.#lines
      }
      this.#last = { block, marker: this.#writeBlock(block, index) }
    }
    this.#ranges.push({ from, to: this.#lines.length })
    this.#next++
    return this.#lines
  }

  #separate(block: Block, index: number): void {
    if (!this.#last || !needsBlankLineBetween(this.#last.block, block)) return
    this.#lines.push('')
    if (this.#detail?.separated) this.#detail.separated[index] = true
  }

  /** Returns how many paragraphs it has written. */
  #writeRun(first: number, from: number): number {
    const run: Inline[][] = []
    for (let block = this.#blocks[first]; isNonEmptyParagraph(block); ) {
      run.push(block.children)
      this.#last = { block }
      block = this.#blocks[first + run.length]
    }
    const { texts, counts } = this.#runTexts(run)
    let start = from
    let writtenCount = 0
    counts.forEach((count, offset) => {
      const line = this.#lines.length
      this.#addSpot({ block: first + offset, path: [], line, col: 0, ...manyLines(count) })
      this.#add(texts.slice(writtenCount, writtenCount + count))
      writtenCount += count
      this.#ranges.push({ from: start, to: this.#lines.length })
      start = this.#lines.length
    })
    return run.length
  }

  /** `counts` tells how many of `texts` belong to each entry of `run`. */
  #runTexts(run: readonly Inline[][]): { texts: string[]; counts: number[] } {
    const { text, fence } = renderLineRun(run, this.#context)
    const pieces = text.map((line) => line.split('\n'))
    return { texts: escapeRun(pieces.flat(), fence), counts: pieces.map(({ length }) => length) }
  }

  /** Returns the list marker if the block is a list, even one kept as raw text. */
  #writeBlock(block: Exclude<Block, { type: 'paragraph' }>, index: number): string | undefined {
    const line = this.#lines.length
    switch (block.type) {
      case 'heading':
        this.#writeHeading(block, index)
        return undefined
      case 'list': {
        const marker = this.#markerFor(block.ordered, index)
        const spots = this.#detail?.spots
        this.#add(
          listLines(block, {
            marker,
            spots: spots && { spots, block: index, path: [], base: line },
            context: this.#context,
          }),
        )
        return marker
      }
      case 'quote':
        this.#writeQuote(block, index)
        return undefined
      case 'table': {
        const { lines, spots } = tableLines(block, this.#context)
        for (const spot of spots) this.#addSpot({ ...spot, block: index, line: line + spot.line })
        this.#add(lines)
        return undefined
      }
      case 'code':
        this.#add(codeLines(block))
        return undefined
      case 'raw':
        this.#add(block.source.split('\n'))
        return markerOfRaw(block)
    }
  }

  #writeHeading({ level, children }: HeadingBlock, block: number): void {
    const text = writeLine(children, this.#context).text.replaceAll('\n', ' ')
    this.#addSpot({ block, path: [], line: this.#lines.length, col: level + 1 })
    // A run of "#" at the end would be parsed as the end of the heading.
    const escaped = text.replace(/(^|[ \t])(?=#+$)/, '$1\\')
    this.#lines.push(`${'#'.repeat(level)} ${escaped}`.trimEnd())
  }

  #writeQuote({ lines }: QuoteBlock, block: number): void {
    for (let index = 0; index < lines.length; ) {
      const run: Inline[][] = []
      for (let line = lines[index]; line && line.length > 0; line = lines[index + run.length]) {
        run.push(line)
      }
      if (run.length === 0) {
        this.#lines.push('>')
        index++
        continue
      }
      const { texts, counts } = this.#runTexts(run)
      let line = this.#lines.length
      counts.forEach((count, offset) => {
        this.#addSpot({ block, path: [index + offset], line, col: 2, ...manyLines(count) })
        line += count
      })
      this.#add(texts.map((text) => `> ${text}`))
      index += run.length
    }
  }

  /**
   * Consecutive lists need different markers, or they would become one. A list that follows picks
   * its own marker later, unless it is raw text.
   */
  #markerFor(ordered: boolean, index: number): ListMarker {
    let next = index + 1
    while (isBlankAt(this.#blocks, next)) next++
    return pickMarker(ordered, [this.#last?.marker, markerOfRaw(this.#blocks[next])])
  }

  #add(lines: readonly string[]): void {
    for (const line of lines) this.#lines.push(line)
  }

  #addSpot(spot: TextSpot): void {
    this.#detail?.spots?.push(spot)
  }
}

function manyLines(count: number): { lines?: number } {
  return count > 1 ? { lines: count } : {}
}

function markerOfRaw(block: Block | undefined): string | undefined {
  if (block?.type !== 'raw' || !isListLike(block)) return undefined
  return /[-+*.)]/.exec(block.source)?.[0]
}
