import type { EditorState } from '@codemirror/state'
import type { Tree } from '@lezer/common'
import { type MarkdownConfig, parser, Table } from '@lezer/markdown'
import { fenceAround, landmarks } from './landmarks'

/** Disables the parser's rules for text within a line. Notes use different rules there. */
const WITHOUT_INLINE_RULES: MarkdownConfig = {
  remove: [
    'Escape',
    'Entity',
    'InlineCode',
    'HTMLTag',
    'Autolink',
    'Emphasis',
    'HardBreak',
    'Link',
    'Image',
    'LinkEnd',
  ],
}

const EMPTY_ITEM = /^[ \t]*(?:-|(?:[-+*]|\d{1,9}[.)])[ \t]+(?:\[[ xX]?\]?[ \t]*)?)$/

/**
 * Recognizes list items that have no text yet. Directly below text, Markdown would read "- " as an underline that makes
 * the text a heading, and "2. " as more text.
 */
const EMPTY_ITEMS: MarkdownConfig = {
  parseBlock: [
    { name: 'BegunItem', endLeaf: (_, line) => EMPTY_ITEM.test(line.text.slice(line.basePos)) },
  ],
}

const NUMBERED_ITEM = /^ {0,3}\d{1,9}[.)][ \t]+\S/

/**
 * Lets a numbered list begin with any number directly below a list item or quote. Directly below a
 * paragraph, it must begin with 1.
 */
const NUMBERED_LISTS: MarkdownConfig = {
  parseBlock: [
    {
      name: 'NumberedItem',
      endLeaf: (context, line) =>
        context.depth > 1 && line.basePos === 0 && NUMBERED_ITEM.test(line.text),
    },
  ],
}

export const blockParser = parser.configure([
  WITHOUT_INLINE_RULES,
  Table,
  EMPTY_ITEMS,
  NUMBERED_LISTS,
])

/** The positions in `tree` are relative to `start`. */
type BlocksOfLines = { start: number; tree: Tree }

/** If no clear start of a block is found within this many lines, any line without indentation counts as one. */
const MAX_LINES_SEARCHED = 150
const BEGINS_BLOCK = /^(?![-+*>]|\d{1,9}[.)])\S/

export function blocksBetween(state: EditorState, from: number, to: number): BlocksOfLines {
  const start = startOfBlocks(state, from)
  const end = endOfBlocks(state, to)
  return { start, tree: blockParser.parse(state.doc.sliceString(start, end)) }
}

/** Lines that can be parsed independently of the rest. `start` is their position in the note. */
export type Passage = { start: number; text: string }

/** Splits lines into independent passages, so that typing only affects one of them. */
export function passagesBetween(state: EditorState, from: number, to: number): Passage[] {
  const start = startOfBlocks(state, from)
  const passages: Passage[] = []
  let at = start
  let above = ''
  for (const line of state.doc.sliceString(start, endOfBlocks(state, to)).split('\n')) {
    const last = passages.at(-1)
    const goesOn =
      above.trim() !== '' || !BEGINS_BLOCK.test(line) || fenceAround(state, at) !== null
    if (last && goesOn) last.text += `\n${line}`
    else passages.push({ start: at, text: line })
    at += line.length + 1
    above = line
  }
  return passages
}

/**
 * Goes on from `at` until a text line follows an empty one. The lines up to there can change how
 * the text at `at` is parsed: "---" below a paragraph makes it a heading.
 */
function endOfBlocks({ doc }: EditorState, at: number): number {
  let line = doc.lineAt(at)
  let isPastEmpty = false
  for (let searched = 0; searched < MAX_LINES_SEARCHED && line.number < doc.lines; searched++) {
    if (line.text.trim() === '') isPastEmpty = true
    else if (isPastEmpty) break
    line = doc.line(line.number + 1)
  }
  return line.to
}

function startOfBlocks(state: EditorState, at: number): number {
  const { doc } = state
  const nearest = doc.lineAt(at)
  let line = doc.lineAt(fenceAround(state, nearest.from) ?? nearest.from)
  for (let searched = 0; line.number > 1; searched++) {
    const above = doc.line(line.number - 1)
    const isStart =
      searched > MAX_LINES_SEARCHED ? /^\S/.test(line.text) : BEGINS_BLOCK.test(line.text)
    if (isStart && (searched > MAX_LINES_SEARCHED || above.text.trim() === '')) break
    line = doc.lineAt(fenceAround(state, above.from) ?? above.from)
  }
  return line.from
}

export function isInCode(state: EditorState, at: number): boolean {
  return isInBlock(state, at, ['FencedCode', 'CodeBlock'])
}

export function isInBlock(state: EditorState, at: number, names: readonly string[]): boolean {
  const line = state.doc.lineAt(at)
  const { start, tree } = blocksBetween(state, line.from, line.to)
  for (let node = tree.resolveInner(at - start, -1); node.parent; node = node.parent) {
    if (names.includes(node.name)) return true
  }
  return false
}

/** The editor extension that parsing blocks depends on. */
export const noteBlocks = landmarks
