import { heldTextGraphemeBoundaries } from './graphemes'
import { type HeldBlock, type HeldText, heldStretch } from './heldText'

/** Ends a block at each of some offsets of the stored text. */
export function cutAtBoundaries(
  held: HeldText,
  stored: string,
  boundaries: readonly number[],
): HeldText {
  const storedBoundaries = heldTextGraphemeBoundaries(stored)
  const readableBoundaries = heldTextGraphemeBoundaries(held.text)
  const places = held.view === 'stored' ? null : readablePlaces(held)
  const cuts = boundaries.map((boundary) => {
    if (!storedBoundaries.has(boundary)) {
      throw new Error('Mandatory part boundary splits a grapheme')
    }
    const place = places ? places.get(boundary) : boundary
    if (place === undefined || !readableBoundaries.has(place)) {
      throw new Error('Mandatory part boundary has no exact readable position')
    }
    return place
  })
  cuts.sort((a, b) => a - b)
  return { ...held, blocks: cutBlocks(held, cuts) }
}

/** Where the stored offsets between readable characters stand in the readable text. */
function readablePlaces({ maps }: HeldText): Map<number, number> {
  const places = new Map<number, number>()
  for (const { kind, range, stored } of maps) {
    if (kind !== 'text' || !stored) continue
    if (!places.has(stored.start)) places.set(stored.start, range.start)
    if (!places.has(stored.end)) places.set(stored.end, range.end)
  }
  return places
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
