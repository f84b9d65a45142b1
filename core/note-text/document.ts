import { isRecord } from '../values/recordOf'

export const HIGHLIGHT_COLORS = ['yellow', 'green', 'pink', 'blue'] as const
export type HighlightColor = (typeof HIGHLIGHT_COLORS)[number]

/**
 * Bits for the marks around the text that is being parsed (`markBits`). Inside a highlight, for
 * example, further highlight markers are ignored.
 */
export const MARK_BIT = { underline: 1, highlight: 2 } as const
export type MarkKind = keyof typeof MARK_BIT

export type NoteDocument = { blocks: Block[] }

export type Block =
  ParagraphBlock | HeadingBlock | ListBlock | QuoteBlock | TableBlock | CodeBlock | RawBlock

/** One line of a paragraph. Without children it is an empty line. */
export type ParagraphBlock = { type: 'paragraph'; children: Inline[] }
export type HeadingBlock = { type: 'heading'; level: number; children: Inline[] }
export type ListBlock = { type: 'list'; ordered: boolean; start: number; items: ListItem[] }
export type QuoteBlock = { type: 'quote'; lines: Inline[][] }
export type CodeBlock = { type: 'code'; lang: string; text: string }
export type TableBlock = {
  type: 'table'
  header: Inline[][]
  rows: Inline[][][]
  /** One entry for each column. Only set if a column is aligned. */
  align?: ColumnAlign[]
}
export type ColumnAlign = 'left' | 'center' | 'right' | null

/** Text that can't be represented as a block and is kept exactly as written. */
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
  /** Null if the item isn't a task. */
  checked: boolean | null
  /** The written number. Missing if the items are shown with consecutive numbers from `start`. */
  number?: number
  children: Inline[]
  sublists: ListBlock[]
}

/**
 * Like `Block`, but list items and quotes can contain any blocks. In a `NoteDocument`, such lists
 * and quotes are raw blocks.
 */
export type NestedBlock = Exclude<Block, ListBlock> | NestedList | NestedQuote
export type NestedList = Omit<ListBlock, 'items'> & { items: NestedItem[] }
export type NestedItem = Omit<ListItem, 'sublists'> & { sublists: NestedBlock[] }
type NestedQuote = { type: 'nested-quote'; blocks: NestedBlock[] }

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
/** Formatted text. Only the last two types are called "marks". */
export type StyledNode = EmphasisNode | UnderlineNode | HighlightNode

/** Something that was normalized while parsing. `line` counts from 1. */
export type ParseWarning = { kind: 'loose-list'; line: number }

/** Undefined fields count as missing. */
export function mdEqual(a: unknown, b: unknown): boolean {
  if (a === b) return true
  if (Array.isArray(a)) {
    if (!Array.isArray(b) || a.length !== b.length) return false
    return a.every((item, index) => mdEqual(item, b[index]))
  }
  return isRecord(a) && isRecord(b) && haveEqualFields(a, b)
}

/** Called very often, so it avoids allocating lists of keys or values. */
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
