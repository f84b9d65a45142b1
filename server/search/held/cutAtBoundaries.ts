import { heldTextGraphemeBoundaries } from './graphemes'
import { type HeldBlock, type HeldText, heldStretch } from './heldText'

/** Splits blocks at `boundaries`, which are offsets in the stored text. */
export function cutAtBoundaries(
  held: HeldText,
  stored: string,
  boundaries: readonly number[],
): HeldText {
  const storedBoundaries = heldTextGraphemeBoundaries(stored)
  const readableBoundaries = heldTextGraphemeBoundaries(held.text)
  const offsets = held.view === 'stored' ? null : readableOffsets(held)
  const cuts = boundaries.map((boundary) => {
    if (!storedBoundaries.has(boundary)) {
      throw new Error('Mandatory part boundary splits a grapheme')
    }
    const offset = offsets ? offsets.get(boundary) : boundary
    if (offset === undefined || !readableBoundaries.has(offset)) {
      throw new Error('Mandatory part boundary has no exact readable position')
    }
    return offset
  })
  cuts.sort((a, b) => a - b)
  return { ...held, blocks: cutBlocks(held, cuts) }
}

/** Maps offsets in the stored text to offsets in the readable text. */
function readableOffsets({ maps }: HeldText): Map<number, number> {
  const offsets = new Map<number, number>()
  for (const { kind, range, stored } of maps) {
    if (kind !== 'text' || !stored) continue
    if (!offsets.has(stored.start)) offsets.set(stored.start, range.start)
    if (!offsets.has(stored.end)) offsets.set(stored.end, range.end)
  }
  return offsets
}

function cutBlocks(held: HeldText, sortedCuts: readonly number[]): HeldBlock[] {
  const blocks: HeldBlock[] = []
  let next = 0
  for (const block of held.blocks) {
    let { start } = block
    const addUpTo = (end: number) => {
      blocks.push({ ...block, ...heldStretch(held, { start, end }) })
      start = end
    }
    for (; next < sortedCuts.length; next++) {
      const cut = sortedCuts[next] ?? 0
      if (cut >= block.end) break
      if (cut > start) addUpTo(cut)
    }
    addUpTo(block.end)
  }
  return blocks
}
