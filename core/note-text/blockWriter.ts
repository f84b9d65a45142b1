import type { Block } from './document'
import { mapWords, type WordMap } from './reading/wordMap'
import { isListLike, needsBlankLineBetween } from './separators'
import { serializeBlocks } from './writer'
import { blockWindow, lastNonBlankBefore, startOfParagraph } from './writing/blockWindow'
import type { SerializeDetail, TextSpot } from './writing/serializedBlocks'

export type WrittenBlock = {
  lines: string[]
  /** All offsets below refer to this text. */
  text: string
  /** Whether an empty line, not in `text`, was added before the block. */
  blankBefore: boolean
  /** "-", "*" or "+", or for a numbered list "." or ")". Null if the block isn't a list. */
  marker: string | null
  /** The pieces of text, such as list items and table cells. */
  runs: WordRun[]
}

/**
 * `path` tells which text of the block this is: [1] is the second item of a list. `start` and `end` include the markers
 * of formatted words, such as "**".
 */
type WordRun = WordMap & { path: number[]; start: number; end: number }

/** Writes the blocks from `from` up to, but not including, `to`, exactly as they would appear in the whole note. */
export function writeBlocks(blocks: readonly Block[], from: number, to: number): WrittenBlock[] {
  if (to <= from) return []
  const start = startOfContext(blocks, blockWindow(blocks, from).from)
  const end = blockWindow(blocks, to - 1).to
  const detail: SerializeDetail = {}
  const { lines, ranges } = serializeBlocks(blocks.slice(start, end), detail)
  const spots: TextSpot[][] = []
  for (const spot of detail.spots ?? []) {
    const inBlock = spots[spot.block] ?? []
    spots[spot.block] = inBlock
    inBlock.push(spot)
  }

  return blocks.slice(from, to).flatMap((block, offset) => {
    const index = from - start + offset
    const range = ranges[index]
    if (!range) return []
    const blankBefore = detail.separated?.[index] ?? false
    const first = range.from + (blankBefore ? 1 : 0)
    const inBlock = (spots[index] ?? []).map((spot) => ({ ...spot, line: spot.line - first }))
    return [
      writtenBlock(block, { lines: lines.slice(first, range.to), blankBefore, spots: inBlock }),
    ]
  })
}

export function writeBlock(block: Block, before?: Block): WrittenBlock | undefined {
  const [written] = before ? writeBlocks([before, block], 1, 2) : writeBlocks([block], 0, 1)
  return written
}

export function blankLinesBetween(previous: Block, next: Block): number {
  return needsBlankLineBetween(previous, next) ? 1 : 0
}

/** Goes back to the previous non-empty block, which can change how the block at `index` begins. */
function startOfContext(blocks: readonly Block[], index: number): number {
  const before = lastNonBlankBefore(blocks, index)
  return before < 0 ? index : startOfParagraph(blocks, before)
}

type Written = { lines: string[]; blankBefore: boolean; spots: TextSpot[] }

function writtenBlock(block: Block, { lines, blankBefore, spots }: Written): WrittenBlock {
  const text = lines.join('\n')
  const marker = isListLike(block) ? markerOf(lines[0] ?? '') : null
  return { lines, text, blankBefore, marker, runs: runsOf(block, lines, spots) }
}

function markerOf(line: string): string | null {
  return /^ *(?:\d{1,9}([.)])|([-+*]))/.exec(line)?.slice(1).find(Boolean) ?? null
}

function runsOf(block: Block, lines: readonly string[], spots: readonly TextSpot[]): WordRun[] {
  if (block.type === 'code') return [runAsWritten(block.text, (lines[0] ?? '').length + 1)]
  if (block.type === 'raw') return [runAsWritten(block.source, 0)]
  if (block.type === 'paragraph' && spots.length === 0) return [runAsWritten('', 0)]
  const starts: number[] = []
  let next = 0
  for (const line of lines) {
    starts.push(next)
    next += line.length + 1
  }
  return spots.map(({ path, line, col, length, lines: count = 1 }) => {
    const written = lines.slice(line, line + count).join('\n')
    const text = written.slice(col, length === undefined ? undefined : col + length)
    const start = (starts[line] ?? 0) + Math.min(col, written.length)
    const { shown, from, to } = mapWords(text, { tableCell: block.type === 'table' })
    const toBlockOffset = (offset: number) => start + offset
    return {
      path,
      shown,
      from: from.map(toBlockOffset),
      to: to.map(toBlockOffset),
      start,
      end: toBlockOffset(text.length),
    }
  })
}

function runAsWritten(text: string, start: number): WordRun {
  const from = Array.from({ length: text.length + 1 }, (_, offset) => start + offset)
  return { path: [], shown: text, from, to: from.slice(1), start, end: start + text.length }
}
