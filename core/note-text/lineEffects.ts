import type { SyntaxNode, Tree } from '@lezer/common'
import type { TextEdit } from '../text-merge/textEdits'
import { parseBlocks } from './lexing/blockParser'
import { TYPED_QUOTE_MARKER } from './typedStarts'

/**
 * How a line can change the look of others, or lose its own characters:
 * - "underline": "---" or "===" makes the text above it a heading
 * - "tag": "<p>" shows all lines up to the next empty one as source text
 * - "definition": "[Tom]: yes" makes every other "[Tom]" a link
 * - "indent": an indented paragraph becomes code
 * - "fence": a fence makes the text below it code, up to the next fence ("closed-fence") or the end of the text
 * - "attached": text directly below a list item, quote or table becomes part of it, and a table directly below text
 *   with a "|" becomes text
 * - "marker": a lone "#" is an empty heading, the year in "1914. War begins" the number of a list item, and "```" a fence
 *   wherever only its own line is read
 * - "item": "24. December" is a list item, but not directly below text ("no-item")
 * - "begun-item": a lone "-" below text begins a list while somebody writes, and is an underline everywhere else
 * - "nested": indented text below a list item belongs to it
 * - "outdented": items nested in "- a" are on the same level as "-  a", which has another space
 */
export type EffectKind =
  | 'underline'
  | 'tag'
  | 'definition'
  | 'indent'
  | 'fence'
  | 'closed-fence'
  | 'attached'
  | 'marker'
  | 'item'
  | 'no-item'
  | 'nested'
  | 'outdented'
  | 'begun-item'

/** `edit` prevents the effect. `line` is the start of the line that it keeps apart, and `block` the block around it. */
export type LineEffect = {
  kind: EffectKind
  line: number
  block: { from: number; to: number }
  edit: TextEdit
}

/** Longer texts, and lines with more markers, aren't parsed, because a malicious one could take minutes. */
const MAX_LENGTH = 100_000
const NESTED_DEEPLY = /^(?:[ \t]*(?:>|(?:[-+*]|\d{1,9}[.)])[ \t])){30}/m

export function lineEffectsIn(text: string): LineEffect[] {
  if (text.length > MAX_LENGTH || NESTED_DEEPLY.test(text)) return []
  return new EffectReader(text).read(parseBlocks(text))
}

const QUOTE_MARKERS = /^(?:[ \t]{0,3}>[ \t]?)*/
/** Directly below text, these aren't items. */
const MAYBE_ITEM = /^[ \t]*(?:(?!1[.)][ \t]+\S)\d{1,9}[.)](?:[ \t]|$)|[-+*][ \t]*$)/
const UNDER_TABLE_HEADER = /^\|[ \t|:-]*-[ \t|:-]*$/
const TAG_START = /^[ \t>]*(?=<[a-z!?/])/i
/** Lists of this length are rare, but years at the start of a line aren't. */
export const FIRST_YEAR = 1000

class EffectReader {
  readonly #text: string
  readonly #found: LineEffect[] = []
  #quotes = 0
  #items = 0

  constructor(text: string) {
    this.#text = text
  }

  read(tree: Tree): LineEffect[] {
    tree.iterate({
      enter: ({ name, node }) => this.#enter(name, node),
      leave: ({ name }) => {
        if (name === 'Blockquote') this.#quotes--
        if (name === 'ListItem') this.#items--
      },
    })
    return this.#found
  }

  /** Returns false if the content should be skipped. */
  #enter(name: string, node: SyntaxNode): boolean {
    const { from, to } = node
    switch (name) {
      case 'Blockquote':
        if (TYPED_QUOTE_MARKER.test(this.#text.slice(from, to))) {
          this.#quoteBelowText(node)
          for (const paragraph of node.getChildren('Paragraph')) this.#blocksReadAsText(paragraph)
          return false
        }
        this.#quotes++
        return true
      case 'ListItem':
        this.#items++
        this.#item(node)
        return true
      case 'Paragraph':
        this.#begunLine(node)
        this.#indentedFences(node)
        this.#attachedLines(node)
        this.#blocksReadAsText(node)
        return false
      case 'SetextHeading1':
      case 'SetextHeading2':
        this.#underline(node)
        return false
      case 'HTMLBlock':
      case 'CommentBlock':
      case 'ProcessingInstructionBlock':
        for (const line of this.#linesOf(node)) {
          const [before] = TAG_START.exec(this.#text.slice(Math.max(line, from), to)) ?? []
          if (before !== undefined) this.#escape('tag', node, Math.max(line, from) + before.length)
        }
        return false
      case 'LinkReference':
        this.#escape('definition', node)
        return false
      case 'CodeBlock':
        this.#indents(node)
        return false
      case 'FencedCode':
        this.#escape(node.getChildren('CodeMark').length < 2 ? 'fence' : 'closed-fence', node)
        return false
      case 'Table':
        this.#table(node)
        return false
      default:
        if (!name.startsWith('ATXHeading')) return true
        if (/^#+$/.test(this.#text.slice(from, this.#lineEnd(from)))) this.#escape('marker', node)
        return false
    }
  }

  #escape(kind: EffectKind, block: SyntaxNode, at = block.from): void {
    const edit = { from: at, to: at, insert: '\\' }
    this.#add({ kind, line: this.#lineStart(at), block, edit })
  }

  /** Adds an empty line above `line`. It belongs to as many nested quotes as `quotes` says. */
  #separate(
    kind: EffectKind,
    { block, line, quotes = this.#quotes }: { block: SyntaxNode; line: number; quotes?: number },
  ): void {
    const insert = `\n${Array(quotes).fill('>').join(' ')}`
    this.#add({ kind, line, block, edit: { from: line - 1, to: line - 1, insert } })
  }

  #add({ block: { from, to }, ...effect }: LineEffect): void {
    this.#found.push({ ...effect, block: { from, to } })
  }

  /** Dashes can be a divider, so they stay as they are. */
  #underline(heading: SyntaxNode): void {
    const at = heading.getChild('HeaderMark')?.from ?? heading.to
    if (this.#text.charAt(at) === '=') this.#escape('underline', heading, at)
    else this.#separate('underline', { block: heading, line: this.#lineStart(at) })
  }

  /**
   * Directly below ">:(", which is text, a quote would be text too. If ">:(" is itself inside a quote, so is the next
   * line, whatever it begins with.
   */
  #quoteBelowText(quote: SyntaxNode): void {
    const line = this.#linesOf(quote)
      .slice(1)
      .find(
        (line) => this.#quotes > 0 || /^ {0,3}>(?![\d:;_=])/.test(this.#text.slice(line, line + 5)),
      )
    if (line !== undefined) this.#separate('attached', { block: quote, line })
  }

  /** Escapes "[Tom]:" and "<" before somebody goes on. A keyboard that composes the next word would be disturbed. */
  #begunLine(paragraph: SyntaxNode): void {
    const written = this.#text.slice(paragraph.from, paragraph.to)
    if (/^\[(?:\\.|[^[\]\\])+\]:[ \t]*$/.test(written)) this.#escape('definition', paragraph)
    for (const { index } of written.matchAll(/^<$/gm))
      this.#escape('tag', paragraph, paragraph.from + index)
  }

  /** Fences that are text because of their indentation. Code that reads a note line by line would take them for real ones. */
  #indentedFences(paragraph: SyntaxNode): void {
    const written = this.#text.slice(paragraph.from, paragraph.to)
    for (const { 0: indent, index } of written.matchAll(/^[ \t>]+(?=`{3,}(?![^`\n]*`)|~{3})/gm))
      this.#escape('marker', paragraph, paragraph.from + index + indent.length)
  }

  /**
   * Lines that belong to a list item or quote. Below "- a", the line "b" is only attached to the item and gets an empty
   * line above it. "  b" is indented like the item's text, so it is nested.
   */
  #attachedLines(paragraph: SyntaxNode): void {
    if (this.#quotes + this.#items === 0) return
    const lines = this.#linesOf(paragraph)
    const [first = 0] = lines
    const beginsItem = first === this.#lineStart(paragraph.parent?.from ?? 0)
    const textColumn = this.#text.slice(first, paragraph.from).replace(QUOTE_MARKERS, '').length
    for (const line of beginsItem ? lines.slice(1) : lines) {
      const [markers = ''] = QUOTE_MARKERS.exec(this.#text.slice(line, paragraph.to)) ?? []
      const quotes = Math.min(this.#quotes, markers.split('>').length - 1)
      const at = line + markers.length
      const [indent = ''] = /^[ \t]*/.exec(this.#text.slice(at)) ?? []
      // In a list, only the first line of a paragraph is sure to belong to the item.
      const isInside = quotes === this.#quotes && (this.#items === 0 || line === first)
      const isIndented = indent.length >= textColumn || indent.includes('\t')
      if (!isInside && (quotes < this.#quotes || !isIndented))
        this.#separate('attached', { block: paragraph, line, quotes })
      else if (this.#items > 0 && indent !== '') this.#escapeIndent('nested', paragraph, at)
    }
  }

  #table(table: SyntaxNode): void {
    const dashes = table.getChild('TableDelimiter')
    if (dashes && !this.#text.slice(dashes.from, dashes.to).includes('|'))
      this.#separate('underline', { block: table, line: this.#lineStart(dashes.from) })
    if (this.#text.charAt(table.from) !== '|') return
    for (const { from } of table.getChildren('TableRow')) {
      if (this.#text.charAt(from) !== '|')
        this.#separate('attached', { block: table, line: this.#lineStart(from) })
    }
  }

  /** Numbered items and tables that are text because they are directly below other text. */
  #blocksReadAsText(paragraph: SyntaxNode): void {
    for (const line of this.#linesOf(paragraph).slice(1)) {
      const end = this.#lineEnd(line)
      const written = this.#text.slice(line, end).replace(QUOTE_MARKERS, '')
      const isTable =
        written.startsWith('|') &&
        end < paragraph.to &&
        UNDER_TABLE_HEADER.test(this.#text.slice(end + 1, this.#lineEnd(end + 1)))
      if (isTable || MAYBE_ITEM.test(written))
        this.#separate(isTable ? 'attached' : 'no-item', { block: paragraph, line })
    }
  }

  #item(item: SyntaxNode): void {
    const mark = item.getChild('ListMark')
    if (!mark) return
    const { from, to } = mark
    const number = Number.parseInt(this.#text.slice(from, to), 10)
    const isFirst = item.prevSibling === null
    const above = isFirst ? item.parent?.prevSibling : null
    const isDash = /^-[ \t]*$/.test(this.#text.slice(from, this.#lineEnd(from)))
    if (isDash && above?.name === 'Paragraph' && above.to === this.#lineStart(from) - 1)
      this.#separate('begun-item', { block: item, line: this.#lineStart(from) })
    const itemBelow = item.nextSibling ?? item.parent?.nextSibling?.firstChild
    const below = itemBelow?.getChild('ListMark')
    const isDeeper = below && this.#column(below.from) > this.#column(to)
    if (isDeeper && /^ {2}/.test(this.#text.slice(to, to + 2)))
      this.#escapeIndent('outdented', item, to + 1)
    if (isFirst && number >= FIRST_YEAR) this.#escape('marker', item, to - 1)
    else if (MAYBE_ITEM.test(this.#text.slice(from, this.#lineEnd(from))))
      this.#escape('item', item, Number.isNaN(number) ? from : to - 1)
  }

  #indents(code: SyntaxNode): void {
    for (const { from, to } of code.getChildren('CodeText')) {
      if (this.#text.slice(from, to).trim() === '') continue
      const line = this.#lineStart(from)
      const [before = ''] = /^.*?(?=[ \t]*$)/.exec(this.#text.slice(line, from)) ?? []
      // The first space after a marker, as in "-     a", belongs to the marker.
      const at = before === '' ? line : Math.min(line + before.length + 1, from - 1)
      this.#escapeIndent('indent', code, at)
    }
  }

  /** Writes a space or tab as a character reference, such as "&#9;". */
  #escapeIndent(kind: EffectKind, block: SyntaxNode, at: number): void {
    const insert = this.#text.charAt(at) === '\t' ? '&#9;' : '&#32;'
    this.#add({ kind, line: this.#lineStart(at), block, edit: { from: at, to: at + 1, insert } })
  }

  #column(at: number): number {
    return at - this.#lineStart(at)
  }

  #lineStart(at: number): number {
    return this.#text.lastIndexOf('\n', at - 1) + 1
  }

  #lineEnd(at: number): number {
    const end = this.#text.indexOf('\n', at)
    return end < 0 ? this.#text.length : end
  }

  /** The start of each line of a block. */
  #linesOf({ from, to }: SyntaxNode): number[] {
    const lines = [this.#lineStart(from)]
    for (let end = this.#text.indexOf('\n', from); end >= 0 && end < to; ) {
      lines.push(end + 1)
      end = this.#text.indexOf('\n', end + 1)
    }
    return lines
  }
}
