import { isRecord } from '../values/recordOf'

export const HIGHLIGHT_COLORS = ['yellow', 'green', 'pink', 'blue'] as const
export type HighlightColor = (typeof HIGHLIGHT_COLORS)[number]

/** Which marks already stand around an inline list, as none is looked for inside its own kind. */
export const MARK_BIT = { underline: 1, highlight: 2 } as const
export type MarkKind = keyof typeof MARK_BIT

export type NoteDocument = { blocks: Block[] }

export type Block =
  ParagraphBlock | HeadingBlock | ListBlock | QuoteBlock | TableBlock | CodeBlock | RawBlock

/** One line of a paragraph; without children, an empty line. */
export type ParagraphBlock = { type: 'paragraph'; children: Inline[] }
export type HeadingBlock = { type: 'heading'; level: number; children: Inline[] }
export type ListBlock = { type: 'list'; ordered: boolean; start: number; items: ListItem[] }
export type QuoteBlock = { type: 'quote'; lines: Inline[][] }
export type CodeBlock = { type: 'code'; lang: string; text: string }
export type TableBlock = {
  type: 'table'
  header: Inline[][]
  rows: Inline[][][]
  /** Only when a column is aligned, one entry a column. */
  align?: ColumnAlign[]
}
export type ColumnAlign = 'left' | 'center' | 'right' | null

/** Text that this format has no blocks for, kept exactly as written. */
type RawBlock = { type: 'raw'; reason: RawReason; source: string }
export type RawReason =
  | 'other'
  | 'raw-html'
  | 'multi-block-list-item'
  | 'multi-line-list-item'
  | 'complex-blockquote'
  | 'thematic-break'
  | 'link-definition'

export type ListItem = {
  /** null: not a task. */
  checked: boolean | null
  /** As written, where the numbers of the list don't count on from its start. */
  number?: number
  children: Inline[]
  sublists: ListBlock[]
}

export type Inline =
  | TextNode
  | CodeNode
  | ImageNode
  | BreakNode
  | LinkNode
  | EmphasisNode
  | UnderlineNode
  | HighlightNode

export type TextNode = { type: 'text'; text: string }
type CodeNode = { type: 'code'; text: string }
export type ImageNode = { type: 'image'; src: string; alt: string; title?: string }
type BreakNode = { type: 'break' }
export type LinkNode = { type: 'link'; href: string; title?: string; children: Inline[] }
type EmphasisNode = { type: 'strong' | 'em' | 'del'; children: Inline[] }
export type UnderlineNode = { type: 'underline'; children: Inline[] }
export type HighlightNode = { type: 'highlight'; color: HighlightColor; children: Inline[] }
/** Words in some style; only the last two are called marks. */
export type StyledNode = EmphasisNode | UnderlineNode | HighlightNode

/** What reading normalised; `line` counts from 1. */
export type ReadingNote = { kind: 'loose-list'; line: number }

/** Equality by structure; a field that is undefined counts as missing. */
export function mdEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (Array.isArray(a)) {
    if (!Array.isArray(b) || a.length !== b.length) return false
    return a.every((item, index) => mdEqual(item, b[index]))
  }
  return isRecord(a) && isRecord(b) && haveEqualFields(a, b)
}

/** Readings are compared with each other, so this makes no lists of names or values. */
function haveEqualFields(a: Record<string, unknown>, b: Record<string, unknown>): boolean {
  let fields = 0
  for (const name in a) {
    if (a[name] === undefined) continue
    if (!mdEqual(a[name], b[name])) return false
    fields++
  }
  for (const name in b) if (b[name] !== undefined) fields--
  return fields === 0
}
