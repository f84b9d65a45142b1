import type { Block, NoteDocument } from './document'
import { UnwritableLineError } from './lines/lineWriter'
import { BlockListWriter } from './writing/blockListWriter'
import type { SerializeDetail, SerializedBlocks } from './writing/serializedBlocks'

export function serializeMarkdown(document: NoteDocument): string {
  return serializeBlocks(document.blocks).lines.join('\n')
}

export function serializeBlocks(
  blocks: readonly Block[],
  detail?: SerializeDetail,
): SerializedBlocks {
  return new BlockListWriter(blocks, {}, detail).write()
}

/** Null if a line wouldn't parse back correctly. */
export function serializeBlocksExactly(blocks: readonly Block[]): SerializedBlocks | null {
  try {
    return new BlockListWriter(blocks, { exact: true }).write()
  } catch (error) {
    if (error instanceof UnwritableLineError) return null
    throw error
  }
}

/**
 * A faster `serializeBlocksExactly` for blocks that were just parsed from `source`. Compares the result with the source
 * instead of checking that each line parses back. Returns null if they differ: then use `serializeBlocksExactly`.
 */
export function serializeBlocksTrusted(
  blocks: readonly Block[],
  source: string,
): SerializedBlocks | null {
  const writer = new BlockListWriter(blocks, { trusted: true })
  let position = 0
  let compared = 0
  while (!writer.isDone) {
    const lines = writer.writeNext()
    for (; compared < lines.length; compared++) {
      const line = lines[compared] ?? ''
      const end = position + line.length
      const isWhole = end === source.length || source[end] === '\n'
      if (!isWhole || !source.startsWith(line, position)) return null
      position = end + 1
    }
  }
  return position === source.length + 1 ? writer.written : null
}
