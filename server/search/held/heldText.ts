import type { HeldSourcePassage } from '@fendles/core/wire/heldSources'

/** Names this format and its version. */
export const HELD_TEXT_FORMAT = 'fendles-held-text/1'

/** Readable text that knows which stored characters stand behind each of its own. */
export type HeldText = {
  format: typeof HELD_TEXT_FORMAT
  fieldRevision: Revision
  view: HeldView
  text: string
  /** They cover the whole text; there is always one. */
  blocks: HeldBlock[]
  maps: HeldMap[]
}

/** Of the stored text. */
export type Revision = string | number

/** "canonical": as a reader sees the text; "stored": exactly as stored. */
export type HeldView = 'canonical' | 'stored'

export type HeldRange = { start: number; end: number }

export type HeldBlock = HeldSourcePassage['blocks'][number] & {
  kind: HeldBlockKind
  annotations?: HeldAnnotation[]
}

export type HeldBlockKind =
  | 'paragraph'
  | 'heading'
  | 'list_item'
  | 'quote'
  | 'code'
  | 'table_cell'
  | 'raw'
  /** Line ends, empty lines and the tabs between table cells. */
  | 'separator'
  /** A whole part, or blocks of two parts that share a character. */
  | 'part'

/** One readable character, or stored characters that are left out at a place. */
export type HeldMap = {
  /** "structural": the view adds the character, so nothing is stored for it. */
  kind: 'text' | 'structural' | 'removed_syntax'
  range: HeldRange
  stored: HeldRange | null
  path?: PartPath
  /** What it said before its range grew to a whole character. */
  contribution?: string
}

/** Where a part sits in the thing that it is a part of. */
export type PartPath = (string | number)[]

export type HeldAnnotation = { range: HeldRange; metadata?: Record<string, unknown> } & (
  | LinkAnnotation
  | { kind: 'part'; path: PartPath }
  | Record<string, unknown>
)

export type LinkAnnotation = { kind: 'link' | 'image'; target: string }

/** A block's own stretch, under the id that it has for as long as the stored text stays as it is. */
export function heldStretch(
  { fieldRevision, view, text }: Pick<HeldText, 'fieldRevision' | 'view' | 'text'>,
  { start, end }: HeldRange,
): Pick<HeldBlock, 'id' | 'start' | 'end' | 'text'> {
  const id = [fieldRevision, view, start, end].join(':')
  return { id, start, end, text: text.slice(start, end) }
}
