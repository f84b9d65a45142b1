import { fileLink, hasFile } from '@fendles/core/files/fileLinks'
import { noteIdOfAddress } from '@fendles/core/links/noteLinks'
import type { Block, Inline, NoteDocument } from '@fendles/core/note-text/document'
import { EVERY_FORMULA } from '@fendles/core/note-text/lexing/formulas'
import { mapLines } from '@fendles/core/note-text/mapLines'
import { parseMarkdown, parseMarkdownDetailed } from '@fendles/core/note-text/reader'
import { isListLike, isNonEmptyParagraph } from '@fendles/core/note-text/separators'
import { serializeBlocks, serializeMarkdown } from '@fendles/core/note-text/writer'
import { lastNonBlankBefore } from '@fendles/core/note-text/writing/blockWindow'
import { at } from '@fendles/core/values/at'

type ExportedFile = { id: string; name: string; path: string; isPicture: boolean }

// Markdown has neither underlining nor highlighting, but most editors accept the HTML tags. While the text is
// serialized, private-use characters stand for the tags, because the serializer would escape them.
const UNDERLINE = ['\uE0F0', '\uE0F1'] as const
const HIGHLIGHT_START = {
  yellow: '\uE0F2',
  green: '\uE0F5',
  pink: '\uE0F6',
  blue: '\uE0F7',
} as const
const HIGHLIGHT_END = '\uE0F3'
/**
 * A literal "*" inside a word, as in "2*3 or 4*5". This app shows it as it is, but other editors would take two of
 * them for formatting, so it is escaped.
 */
const STAR = '\uE0F4'
/** A backslash that this app shows, as in "find {} \;", but other editors would hide. */
const BACKSLASH = '\uE0F9'
const WRITTEN: Record<string, string> = {
  [STAR]: '\\*',
  [BACKSLASH]: '\\\\',
  '\uE0F0': '<u>',
  '\uE0F1': '</u>',
  '\uE0F2': '<mark>',
  '\uE0F3': '</mark>',
  '\uE0F5': '<mark class="green">',
  '\uE0F6': '<mark class="pink">',
  '\uE0F7': '<mark class="blue">',
}

/** While the text around a formula is converted, the formula's number stands for it, between two of these. */
const FORMULA = '\uE0F8'

/** The relative paths of other notes, by id. */
type NotePaths = Readonly<Record<string, string>>

export type NoteToExport = {
  title: string | null
  content: string
  files: readonly ExportedFile[]
  /** Links to notes that aren't listed here become plain text. */
  notes: NotePaths
}

/** Converts a note to Markdown for other editors, with links to its exported files. */
export function exportedNote({ title, content, files, notes }: NoteToExport): string {
  const formulas: string[] = []
  const numbered = content.replace(
    EVERY_FORMULA,
    (formula) => FORMULA + (formulas.push(formula) - 1) + FORMULA,
  )
  const { doc, lines: firstLines } = parseMarkdownDetailed(numbered)
  const document = portableDocument(doc, notes)
  const typedLines = numbered.split('\n')
  const indents = firstLines.map((line) => typedLines[line - 1]?.match(/^[ \t]*/)?.[0] ?? '')
  if (title?.trim()) {
    const heading = { type: 'heading' as const, level: 1, children: textOf(title.trim()) }
    document.blocks.unshift(heading, { type: 'paragraph', children: [] })
    indents.unshift('', '')
  }
  const text = writtenLines(document, indents)
    .join('\n')
    .replace(/[\uE0F0-\uE0F7\uE0F9]/g, (sign) => WRITTEN[sign] ?? '')
    .replace(/\uE0F8(\d+)\uE0F8/g, (found, index) => formulas[index] ?? found)
  const isShown = ({ id }: ExportedFile) => hasFile(text, id)
  const others = files.filter((file) => !isShown(file)).map(linkTo)
  const withPaths = files.reduce(
    (written, { id, path }) => written.replaceAll(fileLink(id), pathAddress(path)),
    text,
  )
  return `${[withPaths.trimEnd(), ...others].join('\n\n')}\n`
}

/**
 * Adds two spaces to the ends of lines, because other editors join lines without them. `indents` has the indentation of
 * each block in the note. The parser drops it from lines of text, although notes show it.
 */
function writtenLines({ blocks }: NoteDocument, indents: readonly string[]): string[] {
  const { lines, ranges } = serializeBlocks(blocks)
  // Removes the space that keyboards leave after the last word of a line.
  const markdownLines = lines.map((line) => line.replace(/(?:&#32;)+$/, ''))
  const hasWords = (line: number) => markdownLines[line] !== '' && markdownLines[line] !== '>'
  blocks.forEach((block, index) => {
    const { from, to } = at(ranges, index)
    const isText = isNonEmptyParagraph(block)
    // Below a list, indented text could become a part of it.
    if (isText && !isListLike(blocks[lastNonBlankBefore(blocks, index)])) {
      // The range can begin with an empty line that the writer added.
      const line = lines[from] === '' && from + 1 < to ? from + 1 : from
      const indent = at(indents, index)
      // Below an empty line, a tab or four spaces would begin code.
      const [shortIndent = ''] = /^ {0,3}/.exec(indent) ?? []
      markdownLines[line] =
        (markdownLines[line - 1] ? indent : shortIndent) + at(markdownLines, line)
    }
    const goesOn = isText && isNonEmptyParagraph(blocks[index + 1])
    const end = goesOn ? to : to - 1
    if (!goesOn && !hasOwnLines(block)) return
    for (let line = from; line < end; line++) {
      if (hasWords(line) && hasWords(line + 1)) markdownLines[line] += '  '
    }
  })
  return markdownLines
}

function hasOwnLines(block: Block): boolean {
  return block.type === 'quote' || (block.type === 'raw' && isListWithWords(block))
}

function linkTo({ name, path, isPicture }: ExportedFile): string {
  const label = name.replace(/[\\[\]]/g, '\\$&')
  return `${isPicture ? '!' : ''}[${label}](${pathAddress(path)})`
}

function pathAddress(path: string): string {
  const encoded = path.split('/').map(encodeURIComponent).join('/')
  return encoded.replace(/[()]/g, (sign) => (sign === '(' ? '%28' : '%29'))
}

function textOf(text: string): Inline[] {
  return [{ type: 'text', text }]
}

function portableDocument({ blocks }: NoteDocument, notes: NotePaths): NoteDocument {
  return { blocks: blocks.map((block) => portableBlock(block, notes)) }
}

function portableBlock(block: Block, notes: NotePaths): Block {
  return block.type === 'raw'
    ? { ...block, source: portableRaw(block, notes) }
    : mapLines(block, (line) => portableLine(line, notes))
}

/** Whether this is a list that couldn't be parsed, because text follows directly below an item. */
function isListWithWords({ reason, source }: Extract<Block, { type: 'raw' }>): boolean {
  return reason === 'multi-line-list-item' && !/^\s*(?:`{3}|~{3})/m.test(source)
}

function portableRaw(block: Extract<Block, { type: 'raw' }>, notes: NotePaths): string {
  const { source } = block
  if (!isListWithWords(block)) return portableSource(source, notes)
  return source.replace(/^([ \t>]*)(.+)$/gm, (_line, indent: string, words: string) => {
    return indent + serializeMarkdown(portableDocument(parseMarkdown(words), notes))
  })
}

/** A code block (also in a list or quote), inline code, or the start of an HTML tag. */
const CODE_OR_TAG =
  /^[ \t>]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)*(`{3,}|~{3,})[^\n]*\n.*?\n[ \t>]*\1|(?<!`)(`+)(?!`)[^`]+\2|(?<!\\)<(?=[a-z/!?])(?!https?:|mailto:)/gims

/**
 * Changes links between notes to relative paths. Escapes HTML tags, which notes show as typed but other apps could hide
 * or run.
 */
function portableSource(source: string, notes: NotePaths): string {
  return source
    .replace(
      /\[([^[\]]*)\]\((fendles:\/\/note\/[^()]*)\)/g,
      (_link, words: string, href: string) => {
        const address = addressOfNote(href, notes)
        return address ? `[${words}](${address})` : words
      },
    )
    .replace(CODE_OR_TAG, (found) => (found === '<' ? '\\<' : found))
}

function portableLine(nodes: readonly Inline[], notes: NotePaths): Inline[] {
  return nodes.flatMap((node): Inline[] => {
    if (node.type === 'text') {
      const text = node.text.replace(/(?<=\S)\*(?=\S)/g, STAR)
      return textOf(text.replace(/\\(?=[\\,;{}])/g, BACKSLASH))
    }
    if (!('children' in node)) return [node]
    const children = portableLine(node.children, notes)
    if (node.type === 'link' && noteIdOfAddress(node.href) !== null) {
      const href = addressOfNote(node.href, notes)
      return href ? [{ ...node, href, children }] : children
    }
    if (node.type !== 'underline' && node.type !== 'highlight') return [{ ...node, children }]
    const [open, close] =
      node.type === 'underline' ? UNDERLINE : [HIGHLIGHT_START[node.color], HIGHLIGHT_END]
    return [...textOf(open), ...children, ...textOf(close)]
  })
}

function addressOfNote(href: string, notes: NotePaths): string | null {
  const path = notes[noteIdOfAddress(href) ?? '']
  return path === undefined ? null : pathAddress(path)
}
