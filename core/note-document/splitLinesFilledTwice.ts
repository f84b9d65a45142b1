import * as Y from 'yjs'
import type { TextEdit } from '../text-merge/textEdits'
import { lineStartAt } from '../values/wholeLines'

/** An empty line, or one that contains only markers, such as "- [ ] ". */
const EMPTY_LINE =
  /^(?:[ \t]*>)*[ \t]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+(?:\[ \][ \t]+)?|#{1,6}[ \t]+)?$/

/** Text that continues a sentence, such as ", too", or no text. Neither gets a line of its own. */
const CONTINUES = /^(?:[\s,]|$)/

type Store = Y.Doc['store']

/** A document's state vector before the latest update. */
type Before = ReadonlyMap<number, number>

/**
 * Finds lines that were empty when two people each began to write in them, unaware of each other. Returns the edits
 * that give each text a line of its own.
 *
 * Only looks at text from the latest update. Otherwise, lines that somebody joins later would be
 * split again.
 */
export function splitLinesFilledTwice(document: Y.Doc, before: Before): TextEdit[] {
  const { store } = document
  const text = document.getText('body')
  const seams = seamsOf(text, store, before)
  // This function runs whenever a device sends text, but people hardly ever write in the same line.
  // So it only reads the whole text if that may have happened.
  if (seams.length === 0) return []
  const content = text.toString()
  const offsetOf = offsetsOf(text, store)
  const isBreak = (id: Y.ID) => !Y.getItem(store, id).deleted && content[offsetOf(id)] === '\n'

  const edits = seams.flatMap(({ next, writtenBetween }) => {
    let right = writtenBetween.rightOrigin
    // Find what follows the person's new text: the end of the line, or older text.
    while (right && isNewer(right, before) && !isBreak(right)) {
      right = Y.getItem(store, right).rightOrigin
    }
    if (right && !isBreak(right)) return []
    const at = offsetOf(next)
    const from = writtenBetween.origin ? offsetOf(writtenBetween.origin) + 1 : 0
    const to = right ? offsetOf(right) : content.length
    const marker = content.slice(lineStartAt(content, from), from)
    const hasTextOnBothSides = from < at && at < to
    if (!hasTextOnBothSides || !EMPTY_LINE.test(marker)) return []
    // One person has only added a marker, such as "- ", so there are no two texts to separate.
    if (EMPTY_LINE.test(content.slice(lineStartAt(content, at), at))) return []
    if (CONTINUES.test(content.slice(from, at)) || CONTINUES.test(content.slice(at, to))) return []
    const nextMarker = marker.replace(/\d+/, (number) => String(Number(number) + 1))
    return [{ from: at, to: at, insert: `\n${nextMarker}` }]
  })
  return edits.toSorted((a, b) => a.from - b.from)
}

/** The characters between which somebody began to write. */
type Neighbours = Pick<Y.Item, 'origin' | 'rightOrigin'>

/** A place where new text is next to older text that its writer hadn't seen. */
type Seam = {
  /** The first character after the seam. */
  next: Y.ID
  writtenBetween: Neighbours
}

function seamsOf(text: Y.Text, store: Store, before: Before): Seam[] {
  const seams: Seam[] = []
  for (const item of newItemsOf(text, store, before)) {
    const left = visibleFrom(item.left, 'left')
    if (left && isNewer(item.id, before) && !isNewer(left.lastId, before)) {
      const writtenBetween = neighboursOfFirst(store, item.id, before)
      if (!Y.compareIDs(writtenBetween.origin, left.lastId))
        seams.push({ next: item.id, writtenBetween })
    }
    const right = visibleFrom(item.right, 'right')
    if (right && !isNewer(right.id, before)) {
      const writtenBetween = neighboursOfFirst(store, item.lastId, before)
      if (!Y.compareIDs(writtenBetween.rightOrigin, right.id))
        seams.push({ next: right.id, writtenBetween })
    }
  }
  return seams
}

function* newItemsOf(text: Y.Text, store: Store, before: Before): Generator<Y.Item> {
  for (const [client, structs] of store.clients) {
    const firstNewClock = before.get(client) ?? 0
    const last = structs.at(-1)
    if (!last || last.id.clock + last.length <= firstNewClock) continue
    for (let index = Y.findIndexSS(structs, firstNewClock); index < structs.length; index++) {
      const item = structs[index]
      if (item instanceof Y.Item && item.parent === text && !item.deleted) yield item
    }
  }
}

function visibleFrom(item: Y.Item | null, side: 'left' | 'right'): Y.Item | null {
  let visible = item
  while (visible?.deleted) visible = visible[side]
  return visible
}

/** The characters between which somebody began to write the new text at `id`. */
function neighboursOfFirst(store: Store, id: Y.ID, before: Before): Neighbours {
  let item = Y.getItem(store, id)
  for (;;) {
    const { client, clock } = item.id
    const firstNewClock = before.get(client) ?? 0
    const { rightOrigin } = item
    // Yjs appends text to the same device's older item, so new text can begin within an item.
    if (clock < firstNewClock) return { origin: Y.createID(client, firstNewClock - 1), rightOrigin }
    let { origin } = item
    let left = origin && Y.getItem(store, origin)
    // If the origin is older text that has been deleted, use the text before it.
    while (left?.deleted && !isNewer(left.id, before)) {
      left = left.left
      origin = left ? left.lastId : null
    }
    if (!left || !origin || !isNewer(origin, before)) return { origin, rightOrigin }
    item = left
  }
}

function isNewer({ client, clock }: Y.ID, before: Before): boolean {
  return clock >= (before.get(client) ?? 0)
}

function offsetsOf(text: Y.Text, store: Store): (id: Y.ID) => number {
  const starts = new Map<Y.Item, number>()
  let offset = 0
  for (let item = text._start; item; item = item.right) {
    starts.set(item, offset)
    if (!item.deleted && item.countable) offset += item.length
  }
  return (id) => {
    const item = Y.getItem(store, id)
    return (starts.get(item) ?? 0) + id.clock - item.id.clock
  }
}
