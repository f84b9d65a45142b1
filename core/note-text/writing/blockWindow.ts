import type { Block } from '../document'
import { isBlankAt, isListLike, isNonEmptyParagraph } from '../separators'

/** `to` is excluded. */
type BlockWindow = { from: number; to: number }

/** The block at `index`, with the neighbours that can change how it is written as Markdown. */
export function blockWindow(blocks: readonly Block[], index: number): BlockWindow {
  if (!blocks[index]) return { from: index, to: index }
  let from = index
  let to = index + 1
  if (isBlankAt(blocks, index)) {
    const [before, after] = [lastNonBlankBefore(blocks, from), nextNonBlankFrom(blocks, to)]
    if (isListLike(blocks[before])) from = before
    if (isListLike(blocks[after])) to = after + 1
  }
  if (blocks.slice(from, to).some(isListLike)) {
    from = startOfLists(blocks, from)
    to = endOfLists(blocks, to)
  } else {
    from = startOfParagraph(blocks, from)
    to = endOfParagraph(blocks, to)
  }
  return { from, to: Math.min(blocks.length, nextNonBlankFrom(blocks, to) + 1) }
}

export function startOfParagraph(blocks: readonly Block[], index: number): number {
  let from = index
  if (!isNonEmptyParagraph(blocks[from])) return from
  while (isNonEmptyParagraph(blocks[from - 1])) from--
  return from
}

/** -1 if there is none. */
export function lastNonBlankBefore(blocks: readonly Block[], index: number): number {
  let before = index - 1
  while (isBlankAt(blocks, before)) before--
  return before
}

function nextNonBlankFrom(blocks: readonly Block[], index: number): number {
  let after = index
  while (isBlankAt(blocks, after)) after++
  return after
}

function endOfParagraph(blocks: readonly Block[], end: number): number {
  let to = end
  while (isNonEmptyParagraph(blocks[to - 1]) && isNonEmptyParagraph(blocks[to])) to++
  return to
}

/** Goes back to the first of several consecutive lists, because the marker of each depends on the one before it. */
function startOfLists(blocks: readonly Block[], start: number): number {
  let from = start
  for (let before = from; isListLike(blocks[before]); before = lastNonBlankBefore(blocks, from)) {
    from = before
  }
  return from
}

/** Continues to the end of the lists that follow, including the paragraphs between and after them. */
function endOfLists(blocks: readonly Block[], end: number): number {
  let to = end
  while (true) {
    const next = nextNonBlankFrom(blocks, to)
    const followsList = isListLike(blocks[lastNonBlankBefore(blocks, to)])
    if (!isListLike(blocks[next]) && !(followsList && isNonEmptyParagraph(blocks[next]))) return to
    to = endOfParagraph(blocks, next + 1)
  }
}
