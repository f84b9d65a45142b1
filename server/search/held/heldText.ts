import type { HeldSourcePassage } from '@fendles/core/wire/heldSources'

export const HELD_TEXT_FORMAT = 'fendles-held-text/1'

/** A readable text in which each character is mapped to the stored characters it comes from. */
export type HeldText = {
  format: typeof HELD_TEXT_FORMAT
  fieldRevision: Revision
  view: HeldView
  text: string
  /** The blocks cover the whole text. There is always at least one. */
  blocks: HeldBlock[]
  maps: HeldMap[]
}

export type Revision = string | number

/** "canonical": as people read the text. "stored": exactly as stored. */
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
  /**
   * Blocks of different kinds, merged to keep characters such as "\r\n" together. Also the empty
   * block that stands for `[]` or `{}`.
   */
  | 'part'

/** Maps one readable character to stored characters, or marks stored characters that aren't shown. */
export type HeldMap = {
  /** "structural": the character is only in the readable text, not in the stored one. */
  kind: 'text' | 'structural' | 'removed_syntax'
  range: HeldRange
  stored: HeldRange | null
  path?: PartPath
  /**
   * The text of the original range, if `range` was widened because it split a character. For
   * example, "\r" if `range` now covers "\r\n".
   */
  contribution?: string
}

/** The property names and indexes that lead to a part of a structured value. */
export type PartPath = (string | number)[]

export type HeldAnnotation = { range: HeldRange; metadata?: Record<string, unknown> } & (
  | LinkAnnotation
  | { kind: 'part'; path: PartPath }
  | Record<string, unknown>
)

export type LinkAnnotation = { kind: 'link' | 'image'; target: string }

/** A range of the text with an id that stays the same until the stored text changes. */
export function heldStretch(
  { fieldRevision, view, text }: Pick<HeldText, 'fieldRevision' | 'view' | 'text'>,
  { start, end }: HeldRange,
): Pick<HeldBlock, 'id' | 'start' | 'end' | 'text'> {
  const id = [fieldRevision, view, start, end].join(':')
  return { id, start, end, text: text.slice(start, end) }
}
