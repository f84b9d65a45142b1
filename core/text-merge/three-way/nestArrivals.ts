import { openFenceAfter } from '../../note-text/codeFence'
import { isItem, isOneBreak, type NoteLine } from './noteLines'

/**
 * A line that a side added (`block` is then -1), or the first line of a block that it moved. `ours` and `theirs` are its
 * index in each text, or -1.
 */
export type Arrival = { line: NoteLine; block: number; ours: number; theirs: number }

export type NestedArrival = Arrival & {
  /** If the arrivals of both sides have the same key, they are the same. */
  key: string
  /** The greater the depth, the more closely the line belongs to the one above. */
  depth: number
  /** The arrivals that belong to this one, such as the items below a heading. */
  inner: NestedArrival[]
}

/** Headings have the depths 1 to 6. */
const PARAGRAPH = 7
const ITEM = 8
/** Text directly below another line, such as a table row. */
export const CONTINUATION = Number.MAX_SAFE_INTEGER

/**
 * Nests the lines that a side added in one place. Otherwise, if both sides added a section, and the sections had a line
 * in common, they would be merged into one.
 */
export function nestArrivals(arrivals: readonly Arrival[]): NestedArrival[] {
  const outermost: NestedArrival[] = []
  const open: NestedArrival[] = []
  let fence: string | null = null
  for (const arrival of arrivals) {
    const { line, block } = arrival
    const key = block < 0 ? line.key : `${block}`
    const depth = fence === null ? depthOf(line) : CONTINUATION
    const nested: NestedArrival = { ...arrival, key, depth, inner: [] }
    let outer = open.at(-1)
    if (fence !== null && outer) {
      // Two code blocks are only the same if all of their lines are.
      outer.key += `\n${line.text}`
    } else {
      while (outer && !belongsTo(nested, outer)) {
        open.pop()
        outer = open.at(-1)
      }
      const continuesItem = depth === CONTINUATION && outer && isItem(outer.line.text)
      if (!continuesItem) open.push(nested)
    }
    const level = outer?.inner ?? outermost
    level.push(nested)
    fence = openFenceAfter(line.text, fence)
  }
  return outermost
}

function belongsTo({ line, depth }: NestedArrival, outer: NestedArrival): boolean {
  return depth > outer.depth || (outer.depth === CONTINUATION && isItem(line.text))
}

export function depthOf({ text, lead }: NoteLine): number {
  const heading = /^#{1,6}(?=\s)/.exec(text)
  if (heading) return heading[0].length
  const indent = text.search(/\S/)
  if (isItem(text) || indent > 0) return ITEM + indent
  return lead === '' || isOneBreak(lead) ? CONTINUATION : PARAGRAPH
}
