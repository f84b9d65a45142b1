import type { EditorState, TransactionSpec } from '@codemirror/state'
import { changeOutsideCode } from '@fendles/core/import/outsideCode'
import type { Block } from '@fendles/core/note-text/document'
import { formatsAt } from '@fendles/core/note-text/letters'
import { indentInside, lineStartOf, nextItemStart } from '@fendles/core/note-text/lineStart'
import { blocksAsText } from '@fendles/core/note-text/otherFormats'
import { parseMarkdown, parseTagsAsText } from '@fendles/core/note-text/reader'
import { isListLike, needsBlankLineBetween } from '@fendles/core/note-text/separators'
import { addMissingDashes, TYPED_NUMBER } from '@fendles/core/note-text/typedStarts'
import { serializeMarkdown } from '@fendles/core/note-text/writer'
import { leadingMarkersLength } from '../caretAtText'
import { longerFences } from '../codeBlocks'
import { writtenBesidePicture } from '../filesInText'
import { isAtLineStart, wholeLinesIn } from '../linesIn'
import { isInCode } from '../noteBlocks'
import { shownStartOf } from '../shownStartOf'
import type { Range } from '../styledParts'
import { asQuoted, linesOf } from './blockLines'
import { reindentList } from './reindentList'

/** An `EditorView`, or an object that collects what would change. */
type Editor = { state: EditorState; dispatch(change: TransactionSpec): void }

/** Inserts Markdown that was copied from a note. */
export function insertFromNote(view: Editor, copied: string): void {
  const { state } = view
  const lastLine = copied.slice(copied.lastIndexOf('\n') + 1)
  const last = lineStartOf(lastLine)
  const endsInMarkers = last.length === lastLine.length
  const words = endsInMarkers ? copied.slice(0, -lastLine.length - 1) : copied
  const { item, quote } = shownStartOf(state, state.doc.lineAt(state.selection.main.from))
  // In a list or quote, the "#" or ">" of the next line would be visible.
  const isLeftOut = endsInMarkers && (item || quote) && (last.heading || last.quote)
  const markdown = isLeftOut ? `${words}\n` : copied
  // With its indentation, a nested item could be read as code.
  const blocks = parseTagsAsText(reindentList(words, ''))
  if (isText(blocks) && isInCodeWords(state)) {
    const textOf = () => blocksAsText(blocks)
    insertWords(view, words.replace(/\S(?:.*\S)?/s, textOf))
  } else if (needsOwnLines(state, markdown, blocks)) {
    insertLines(view, reindentAtCaret(state, markdown), blocks)
  } else insertWords(view, adaptToCaret(state, markdown), { isFromNote: true })
}

/** In words formatted as code, markers such as "**" would be visible. */
function isInCodeWords({ doc, selection }: EditorState): boolean {
  const { from } = selection.main
  const line = doc.lineAt(from)
  const isCode = (at: number) =>
    formatsAt(line.text, at - line.from).some(({ type }) => type === 'code')
  return isCode(from) && isCode(from + 1)
}

/** Whether copied text goes between the lines of the note. Otherwise it joins the text around the caret. */
function needsOwnLines(state: EditorState, markdown: string, blocks: readonly Block[]): boolean {
  const isWholeLines = markdown.endsWith('\n')
  if (isWholeLines && isBeforeText(state)) return true
  if (isText(blocks)) return false
  const { text } = state.doc.lineAt(state.selection.main.from)
  const { length, item, quote } = lineStartOf(text)
  const isOnEmptyLine = text.length <= length
  const isInList = item !== null || quote !== ''
  const fitsInList = blocks.every((block) => block.type === 'paragraph' || isListLike(block))
  const [first, last] = [blocks[0], blocks.at(-1)]
  return (
    isOnEmptyLine ||
    // The last chapter or item of a note has no line break at its end that could be copied with it.
    ((isWholeLines || isBeforeText(state)) && first?.type !== 'paragraph') ||
    (isInList && !fitsInList) ||
    [first, last].some((block) => block && isClosed(block))
  )
}

/** Whether the caret is at the start of a line with text. */
function isBeforeText(state: EditorState): boolean {
  const { from } = state.selection.main
  const { text } = state.doc.lineAt(from)
  return lineStartOf(text).length < text.length && isAtLineStart(state, from)
}

function isText(blocks: readonly Block[]): boolean {
  return blocks.every(({ type }) => type === 'paragraph')
}

/**
 * Whether a block can't share a line with other text. In a table, the text would become part of a
 * row. Code and dividers would no longer be recognized.
 */
function isClosed(block: Block): boolean {
  const isDivider = block.type === 'raw' && block.reason === 'thematic-break'
  return block.type === 'table' || block.type === 'code' || isDivider
}

/**
 * Adapts copied Markdown to the line of the caret. A list gets an indentation that fits there. If
 * the caret isn't at the start of its line, the first copied line loses its markers, such as "#".
 */
function adaptToCaret(state: EditorState, markdown: string): string {
  const { from } = state.selection.main
  const words = reindentAtCaret(state, markdown)
  const start = lineStartOf(words)
  const isAfterText = state.doc.sliceString(state.doc.lineAt(from).from, from).trim() !== ''
  const hasMarkers = start.item || start.heading || start.quote
  return isAfterText && hasMarkers ? words.slice(start.length) : words
}

function reindentAtCaret({ doc, selection }: EditorState, markdown: string): string {
  const { from } = selection.main
  const line = doc.lineAt(from)
  if (doc.sliceString(line.from, from).trim() === '') {
    const above = line.number > 1 ? doc.line(line.number - 1).text : ''
    const maxIndent = indentInside(lineStartOf(above))
    return reindentList(markdown, lineStartOf(markdown).indent.slice(0, maxIndent))
  }
  const { item, indent } = lineStartOf(line.text)
  return reindentList(markdown, item ? indent : '')
}

export function insertWords(view: Editor, words: string, { isFromNote = false } = {}): void {
  const { state } = view
  const { main } = state.selection
  const besidePicture = writtenBesidePicture(state, main, words)
  if (besidePicture) {
    view.dispatch({ ...besidePicture, userEvent: 'input.paste' })
    return
  }
  // When whole lines are replaced, `keepFormatting.ts` keeps the last line break. A second one would add an empty line.
  const text = wholeLinesIn(state, main) ? words.replace(/(?<=.)\n$/s, '') : words
  const isCode = isInCode(state, main.from)
  const { from, insert } = isCode
    ? { from: main.from, insert: text }
    : adaptToItem(state, text, isFromNote)
  const fences = isCode ? longerFences(state, state.doc.lineAt(from).from, insert) : []
  const changes = state.changes([...fences, { from, to: main.to, insert }])
  view.dispatch({
    changes,
    selection: { anchor: changes.mapPos(main.to, 1) },
    scrollIntoView: true,
    userEvent: 'input.paste',
  })
}

/**
 * In a list or quote, each further line gets its own "-" or ">". A pasted list keeps its own markers. At the start of an
 * item, they replace the item's marker.
 */
function adaptToItem(state: EditorState, pasted: string, isFromNote: boolean) {
  const { from } = state.selection.main
  const line = state.doc.lineAt(from)
  const start = shownStartOf(state, line)
  const isAfterText = from > line.from + start.length
  const isWords = isFromNote || (isAfterText && !pasted.includes('\n'))
  const text = isWords ? pasted : addMissingDashes(pasted)
  // After text, a single item is just more text.
  const isList = hasList(text, isFromNote) && (!isAfterText || text.includes('\n'))
  const beginsList = isList && !isFromNote && lineStartOf(text).item !== null
  // Without it, the first "-" would be visible after the text.
  const lineBreak = beginsList && isAfterText ? '\n' : ''
  const isInItem = (start.item || start.quote) && from >= line.from + start.length
  if (!isInItem) return { from, insert: lineBreak + text }
  const lines = lineBreak + reindentList(text, beginsList ? start.indent : '')
  return {
    from: beginsList && !isAfterText ? line.from + start.quote.length : from,
    insert:
      start.item && !isList
        ? lines.replace(/\n+/g, `\n${nextItemStart(start)}`)
        : lines.replaceAll('\n', `\n${start.quote}`),
  }
}

/** A single number, as in "24. December", doesn't start a list, unless it was copied from one. */
function hasList(text: string, isFromNote: boolean): boolean {
  const items = text.split('\n').filter(isItem)
  return items.length > 1 || items.some((item) => isFromNote || !TYPED_NUMBER.test(item))
}

/** The divider "* * *" only looks like an item. With its indentation, a nested item would be read as code. */
function isItem(line: string): boolean {
  return (
    lineStartOf(line).item !== null && parseMarkdown(line.trimStart()).blocks[0]?.type === 'list'
  )
}

/** Inserts blocks from other programs. `plainText` is the same text with the spaces that were copied around it. */
export function insertBlocks(view: Editor, copied: Block[], plainText: string): void {
  const blocks = isInSentence(view.state) ? asWords(copied) : copied
  const markdown = serializeMarkdown({ blocks })
  if (isText(blocks)) insertWords(view, keepSpaces(view.state, markdown, plainText))
  else {
    const lines = changeOutsideCode(markdown, addMissingDashes)
    insertLines(view, reindentAtCaret(view.state, lines), blocks)
  }
}

/**
 * Adds the spaces that were copied around the words if the words would join those around the caret without them. Some
 * programs copy the space after a word with it, which doesn't belong before a comma.
 */
function keepSpaces(state: EditorState, words: string, plainText: string): string {
  const { from, to } = state.selection.main
  const textBefore = state.sliceDoc(state.doc.lineAt(from).from, from).replace(/[*~=+`]+$/, '')
  const isAfterWord = !isAtLineStart(state, from) && /[^\s\p{Ps}\p{Pi}]$/u.test(textBefore)
  const textAfter = state.sliceDoc(to, state.doc.lineAt(to).to).replace(/^[*~=+`]+/, '')
  const isBeforeGap = /^(?:[\s\p{Term}\p{Pe}\p{Pf}]|["'](?!\p{L}))/u.test(textAfter)
  const before = isAfterWord && /^\s/.test(plainText) ? ' ' : ''
  const after = !isBeforeGap && /[^\S\n]$/.test(plainText) ? ' ' : ''
  return before + words + after
}

/** Whether the caret is between words of a line, or after a space at its end. */
function isInSentence({ doc, selection }: EditorState): boolean {
  const { from, to } = selection.main
  const { text, from: lineStart } = doc.lineAt(from)
  const before = text.slice(lineStartOf(text).length, from - lineStart)
  return before !== '' && (before.endsWith(' ') || to < doc.lineAt(to).to)
}

/** A single heading, list item or line of code becomes plain words. */
function asWords(blocks: Block[]): Block[] {
  const [block, ...others] = blocks
  const lines = block && block.type !== 'table' ? linesOf(block) : []
  const [children] = lines
  const isOneLine = children && lines.length === 1 && others.length === 0
  return isOneLine ? [{ type: 'paragraph', children }] : blocks
}

/** Inserts text on lines of its own. In a quote, it becomes part of the quote. */
function insertLines(view: Editor, copied: string, blocks: readonly Block[]): void {
  const { state } = view
  const { main } = state.selection
  const caretLine = state.doc.lineAt(main.from)
  const { quote, length } = lineStartOf(caretLine.text)
  const isWholeLines = copied.endsWith('\n')
  const isAboveQuote = isWholeLines && isBeforeText(state)
  if (quote !== '' && main.from - caretLine.from >= length && !isAboveQuote) {
    const lines = serializeMarkdown({ blocks: asQuoted(blocks) })
    const isAfterText = main.from - caretLine.from > length
    const startsLine = /^(?:heading|list|table|code)$/.test(blocks[0]?.type ?? '')
    const gap = startsLine ? '\n' : /^ */.exec(copied)?.[0]
    const before = isAfterText && gap ? gap : ''
    insertWords(view, before + lines + (isWholeLines ? '\n' : ''))
    return
  }
  const markdown = copied.replace(/\n$/, '')
  const last = markdown.endsWith('\n') ? undefined : blocks.at(-1)
  const { from, to } = rangeForLines(state)
  const [line, lastLine] = [state.doc.lineAt(from), state.doc.lineAt(to)]
  const isFirst = from === line.from
  const above = blockOn(state, isFirst ? line.number - 1 : line.number)
  const before = (isFirst ? '' : '\n') + gapBetween(above, blocks[0])
  let after = ''
  const start = lineStartOf(line.text)
  if (to < lastLine.to && start.item && !isFirst && last?.type === 'list') {
    after = `\n${nextItemStart(start)}`
  } else if (to < lastLine.to) {
    const rest = parseMarkdown(state.doc.sliceString(to, lastLine.to)).blocks[0]
    after = `\n${gapBetween(last, rest)}`
  } else if (last && isClosed(last)) after = last.type === 'table' ? '\n\n' : '\n'
  else if (isWholeLines && main.empty && line.text === '') after = '\n'
  const gapBelow = after === '' ? gapBetween(last, blockOn(state, lastLine.number + 1)) : ''
  const insert = before + markdown + after
  const markersBelow = to === lastLine.from ? leadingMarkersLength(state, lastLine) : 0
  view.dispatch({
    changes: { from, to, insert: insert + gapBelow },
    selection: { anchor: from + insert.length + markersBelow },
    scrollIntoView: true,
    userEvent: 'input.paste.lines',
  })
}

/**
 * The range that pasted lines replace. If the caret is before a line's text, they go above that
 * line. An item without text is replaced together with its markers.
 */
function rangeForLines(state: EditorState): Range {
  const { main } = state.selection
  const lines = wholeLinesIn(state, main)
  if (lines) return { from: lines.from, to: lines.to - 1 }
  const line = state.doc.lineAt(main.from)
  if (isBeforeText(state)) return { from: line.from, to: main.empty ? line.from : main.to }
  const isEmptyItem = line.text.length <= lineStartOf(line.text).length
  return isEmptyItem ? { from: line.from, to: main.to } : main
}

function blockOn({ doc }: EditorState, lineNumber: number): Block | undefined {
  if (lineNumber < 1 || lineNumber > doc.lines) return undefined
  // With its indentation, a nested item would be read as code.
  return parseMarkdown(doc.line(lineNumber).text.trimStart()).blocks[0]
}

/**
 * A line break if the two blocks need an empty line between them. Without it, text below a list
 * would become part of the list, for example. Two quotes need none, because they are joined.
 */
function gapBetween(above: Block | undefined, below: Block | undefined): string {
  const areQuotes = above?.type === 'quote' && below?.type === 'quote'
  return above && below && !areQuotes && needsBlankLineBetween(above, below) ? '\n' : ''
}
