import { firstIndex } from '@fendles/core/values/firstIndex'
import type { Draft, DraftAnnotation, DraftBlock } from './draft'
import {
  HELD_TEXT_FORMAT,
  type HeldBlock,
  type HeldMap,
  type HeldRange,
  type HeldText,
  heldStretch,
} from './heldText'
import { ReadableText } from './readableText'

type Finish = Pick<HeldText, 'fieldRevision' | 'view'> & {
  /** Converts an offset in the draft's source to one in the stored text. */
  toStoredOffset: (offset: number) => number
}

/**
 * Turns a draft into a `HeldText`. Widens blocks and annotations that begin or end inside a
 * character, such as an emoji.
 */
export function finishDraft(
  draft: Draft,
  { fieldRevision, view, toStoredOffset }: Finish,
): HeldText {
  const compose = (character: string) => character.normalize('NFC')
  const readable = new ReadableText(draft.text, view === 'canonical' ? compose : (it) => it)
  const held: HeldText = {
    format: HELD_TEXT_FORMAT,
    fieldRevision,
    view,
    text: readable.text,
    blocks: [],
    maps: mapsOf(draft, readable, toStoredOffset),
  }
  addBlocks(
    held,
    draft.blocks.map((block) => ({ ...block, ...readable.rangeOf(block) })),
  )
  for (const annotation of draft.annotations) {
    annotate(held.blocks, { ...annotation, range: readable.rangeOf(annotation.range) })
  }
  return held
}

/** Maps each readable character, and each removed marker, to the stored characters that it comes from. */
function mapsOf(
  draft: Draft,
  readable: ReadableText,
  toStoredOffset: Finish['toStoredOffset'],
): HeldMap[] {
  const maps: HeldMap[] = []
  const add = (kind: HeldMap['kind'], range: HeldRange, stored: HeldRange | null) => {
    const placed = stored && {
      start: toStoredOffset(stored.start),
      end: toStoredOffset(stored.end),
    }
    maps.push({ kind, range, stored: placed })
  }
  let next = 0
  const addRemovedUpTo = (position: number) => {
    for (let map = draft.maps[next]; map && map.end <= position; map = draft.maps[++next]) {
      if (map.kind !== 'removed_syntax') continue
      const { start } = readable.rangeOf(map)
      add(map.kind, { start, end: start }, map.stored)
    }
  }
  for (const grapheme of readable.graphemes) {
    addRemovedUpTo(grapheme.start)
    for (let index = next; ; index++) {
      const map = draft.maps[index]
      if (!map || map.start >= grapheme.end) break
      if (map.end > grapheme.start && map.kind !== 'removed_syntax') {
        add(map.kind, grapheme.range, storedPart(map, grapheme))
      }
    }
  }
  addRemovedUpTo(Number.POSITIVE_INFINITY)
  return maps
}

/** The part of the stored text that corresponds to a readable character. */
function storedPart({ start, end, stored }: Draft['maps'][number], part: HeldRange) {
  const isOneByOne = stored && stored.end - stored.start === end - start
  if (!isOneByOne) return stored
  const shift = stored.start - start
  return { start: shift + Math.max(start, part.start), end: shift + Math.min(end, part.end) }
}

function addBlocks(held: HeldText, placed: readonly DraftBlock[]): void {
  for (const { kind, start, end } of placed) {
    const last = held.blocks.at(-1)
    if (end <= start) continue
    if (last && start < last.end) {
      // Two blocks that share a character become one.
      Object.assign(last, heldStretch(held, { start: last.start, end: Math.max(last.end, end) }))
    } else {
      held.blocks.push({ ...heldStretch(held, { start, end }), kind })
    }
  }
  if (held.blocks.length > 0) return
  held.blocks.push({ ...heldStretch(held, { start: 0, end: 0 }), kind: 'paragraph' })
}

function annotate(blocks: readonly HeldBlock[], annotation: DraftAnnotation): void {
  const { start, end } = annotation.range
  const isEmpty = start === end
  const first = firstIndex(blocks, (block) => (isEmpty ? block.start >= start : block.end > start))
  for (let index = first; ; index++) {
    const block = blocks[index]
    const isTouched = block && (isEmpty ? block.start === start : block.start < end)
    if (!isTouched) return
    block.annotations ??= []
    block.annotations.push(annotation)
  }
}
