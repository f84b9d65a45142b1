import { type WrittenBlock, writeBlocks } from '@fendles/core/note-text/blockWriter'
import type { Block } from '@fendles/core/note-text/document'
import { parseMarkdown } from '@fendles/core/note-text/reader'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { commonPrefix, commonSuffix } from '@fendles/core/text-merge/diff/commonEnds'
import { lineUp } from '@fendles/core/text-merge/lineUp'
import { storedEditsThrough } from '@fendles/core/text-merge/storedEdits'
import { applyTextEdits, snapToCodePoints, type TextEdit } from '@fendles/core/text-merge/textEdits'
import { at } from '@fendles/core/values/at'
import { splitInlines } from './splitInlines'

/** The new text, and the edit that creates it from the old one. */
export type NoteInsertion = TextEdit & { body: string }

/**
 * Inserts blocks at an offset of a note's Markdown. Finds the place for them in the canonical text, which is the note as
 * our Markdown writer writes it. But existing Markdown keeps its style, for example `*` as a list marker.
 */
export function insertNoteBlocks(
  body: string,
  at: number,
  blocks: readonly Block[],
): NoteInsertion {
  if (!Number.isSafeInteger(at) || at < 0 || at > body.length) {
    throw new Error('The picture position is no longer available.')
  }
  if (blocks.length === 0) return insertionBetween(body, body)
  const texts = lineUp(body)
  const existing = parseMarkdown(texts.canonical).blocks
  const position = findPosition(existing, texts.toCanonical(at, 'end'))
  const wanted = serializeMarkdown({ blocks: withBlocksAt(existing, position, blocks) })
  return insertionBetween(body, applyTextEdits(body, storedEditsThrough(texts, wanted)))
}

type BlockPosition =
  | { kind: 'between'; index: number }
  /** Next to a block that can't be split. */
  | { kind: 'beside'; index: number }
  /** Inside a paragraph. The white space between `leftEnd` and `rightStart` is removed. */
  | { kind: 'words'; index: number; leftEnd: number; rightStart: number }

function findPosition(blocks: readonly Block[], caret: number): BlockPosition {
  let lineStart = 0
  for (const [index, written] of writeBlocks(blocks, 0, blocks.length).entries()) {
    const start = lineStart + (written.blankBefore ? 1 : 0)
    if (caret < start) return { kind: 'between', index }
    if (caret <= start + written.text.length)
      return positionInBlock(blocks, index, written, caret - start)
    lineStart = start + written.text.length + 1
  }
  return { kind: 'between', index: blocks.length }
}

/** `run.shown` is the block's visible text, and `run.from` has the offset of each of its characters in the Markdown. */
function positionInBlock(
  blocks: readonly Block[],
  index: number,
  { runs: [run] }: WrittenBlock,
  caret: number,
): BlockPosition {
  const type = blocks[index]?.type
  if (type === 'heading' && run && caret <= (run.from[0] ?? 0)) return { kind: 'beside', index }
  if (type !== 'paragraph' || !run) return { kind: 'beside', index: index + 1 }
  const found = run.from.slice(0, run.shown.length).findIndex((offset) => offset >= caret)
  const before = found === -1 ? run.shown.length : found
  const cutsPair = (run.shown.codePointAt(before - 1) ?? 0) > 0xffff
  const cut = cutsPair ? before + 1 : before
  // A space at the end of a line would have to be written as "&#32;".
  const leftEnd = run.shown.slice(0, cut).trimEnd().length
  const rightStart = run.shown.length - run.shown.slice(cut).trimStart().length
  return { kind: 'words', index, leftEnd, rightStart }
}

function withBlocksAt(
  existing: readonly Block[],
  position: BlockPosition,
  added: readonly Block[],
): Block[] {
  const before = existing.slice(0, position.index)
  const after = existing.slice(position.index)
  if (position.kind === 'between') return [...before, ...added, ...after]
  const [block, ...others] = after
  if (position.kind === 'beside' || block?.type !== 'paragraph') {
    return [...before, ...added, { type: 'paragraph', children: [] }, ...after]
  }
  const [left] = splitInlines(block.children, position.leftEnd)
  const [, right] = splitInlines(block.children, position.rightStart)
  const first: Block[] = left.length > 0 ? [{ type: 'paragraph', children: left }] : []
  return [...before, ...first, ...added, { type: 'paragraph', children: right }, ...others]
}

function insertionBetween(before: string, body: string): NoteInsertion {
  const from = commonPrefix(before, body)
  const end = commonSuffix(before, body, Math.min(before.length, body.length) - from)
  const edit = { from, to: before.length - end, insert: body.slice(from, body.length - end) }
  // Many emoji share their first UTF-16 code unit, so the edit might otherwise start inside one.
  return { body, ...at(snapToCodePoints(before, [edit]), 0) }
}
