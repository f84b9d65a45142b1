// Nothing uses this yet.

import type { HeldBlock, HeldMap, HeldRange, HeldText } from './heldText'
import { problemOfRange, type RangeProblem } from './quotedRange'

export type PageOptions = {
  /** The number of blocks on a page. Ignored if `around` is set. */
  take?: number
  /** The `nextBlockId` of the previous page: the first block of this one. */
  afterBlockId?: string
  /** Returns the blocks of this range, plus `before` blocks above them and `after` blocks below them. */
  around?: HeldRange
  before?: number
  after?: number
}

type PageOutcome =
  | { ok: true; blocks: HeldBlock[]; maps: HeldMap[]; nextBlockId: string | null }
  | { ok: false; reason: 'invalid_page_size' | 'invalid_boundary' | RangeProblem }

export function paginateHeldText(held: HeldText, options: PageOptions = {}): PageOutcome {
  const { take = 1, before = 0, after = 0, afterBlockId, around } = options
  const isSized = [take - 1, before, after].every((size) => Number.isSafeInteger(size) && size >= 0)
  if (!isSized) return { ok: false, reason: 'invalid_page_size' }
  if (around) {
    if (afterBlockId) return { ok: false, reason: 'invalid_boundary' }
    const problem = problemOfRange(held.text, around)
    if (problem) return { ok: false, reason: problem }
    const first = held.blocks.findIndex((block) => isTouched(held, block, around))
    if (first === -1) return { ok: false, reason: 'invalid_range' }
    const last = held.blocks.findLastIndex((block) => isTouched(held, block, around))
    const from = Math.max(0, first - before)
    const page = pageOf(held, from, last + after + 1)
    // This page left out earlier blocks, so the next page starts over at the first block.
    return from > 0 ? { ...page, nextBlockId: held.blocks[0]?.id ?? null } : page
  }
  const from = afterBlockId ? held.blocks.findIndex(({ id }) => id === afterBlockId) : 0
  if (from === -1) return { ok: false, reason: 'invalid_boundary' }
  return pageOf(held, from, from + take)
}

function isTouched({ text }: HeldText, block: HeldBlock, { start, end }: HeldRange): boolean {
  if (start < end) return end > block.start && start < block.end
  const endsText = start === text.length && block.end === start
  return block.start <= start && (start < block.end || endsText)
}

function pageOf(held: HeldText, from: number, to: number): Extract<PageOutcome, { ok: true }> {
  const blocks = held.blocks.slice(from, to)
  const start = blocks[0]?.start ?? 0
  const end = blocks.at(-1)?.end ?? start
  const maps = held.maps.filter(({ range }) =>
    range.start === range.end
      ? start <= range.start && range.end <= end
      : range.end > start && range.start < end,
  )
  return { ok: true, blocks, maps, nextBlockId: held.blocks[to]?.id ?? null }
}
