import { heldTextGraphemeBoundaries } from './graphemes'
import {
  HELD_TEXT_FORMAT,
  type HeldAnnotation,
  type HeldRange,
  type HeldText,
  heldStretch,
  type PartPath,
} from './heldText'
import { canonicalizeHeldText, type HeldTextOptions } from './heldView'
import { widenToCharacters } from './widenToCharacters'

/** One of several stored texts that are read together, such as the fields of a thing. */
export type HeldPart = {
  text: string
  representation: string
  path: PartPath
  /** Added to every block of the part. The ranges refer to the part's `HeldText`, not to `text`. */
  annotations?: readonly HeldAnnotation[]
}

export type HeldPartsOptions = Omit<HeldTextOptions, 'representation'>

const BETWEEN_PARTS = '\n'

export function canonicalizeHeldParts(
  parts: readonly HeldPart[],
  options: HeldPartsOptions,
): HeldText {
  const converted = parts.map((part) => {
    const { text, representation } = part
    return { part, held: canonicalizeHeldText(text, { ...options, representation }) }
  })
  const joined: HeldText = {
    format: HELD_TEXT_FORMAT,
    fieldRevision: options.revision,
    view: options.view ?? 'canonical',
    text: converted.map(({ held }) => held.text).join(BETWEEN_PARTS),
    blocks: [],
    maps: [],
  }
  let offset = 0
  for (const { part, held } of converted) {
    if (joined.blocks.length > 0) {
      const range = { start: offset, end: offset + BETWEEN_PARTS.length }
      joined.blocks.push({ ...heldStretch(joined, range), kind: 'separator' })
      joined.maps.push({ kind: 'structural', range, stored: null })
      offset = range.end
    }
    addPart(joined, part, { held, offset })
    offset += held.text.length
  }
  if (parts.length === 0) {
    joined.blocks.push({ ...heldStretch(joined, { start: 0, end: 0 }), kind: 'part' })
  }
  return widenToCharacters(joined, heldTextGraphemeBoundaries(joined.text))
}

type Placed = { held: HeldText; offset: number }

function addPart(joined: HeldText, part: HeldPart, { held, offset }: Placed): void {
  const moved = ({ start, end }: HeldRange) => ({ start: start + offset, end: end + offset })
  const allMoved = (annotations: readonly HeldAnnotation[] = []) =>
    annotations.map((annotation) => ({ ...annotation, range: moved(annotation.range) }))
  for (const map of held.maps) {
    joined.maps.push({ ...map, range: moved(map.range), path: [...part.path] })
  }
  for (const block of held.blocks) {
    const range = moved(block)
    const annotations = [
      ...allMoved(block.annotations),
      { kind: 'part', range, path: [...part.path] },
      ...allMoved(part.annotations),
    ]
    joined.blocks.push({ ...heldStretch(joined, range), kind: block.kind, annotations })
  }
}
