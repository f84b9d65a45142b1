import type { Inline } from '../document'
import { lexBlocks } from '../lexing/lexer'
import { parseInlineText } from '../reading/inlineReader'
import { inlinesEqual } from '../tidyInlines'

/**
 * How to escape a line that begins like a code fence. "one" always adds one backslash. "careful"
 * adds more, or none, if the line would be parsed wrongly with one.
 */
export type FenceMode = 'one' | 'careful'

type LineStart = {
  /** The first line of a block. Within a paragraph, fewer constructs can begin a new block. */
  isFirst: boolean
  previous?: string
  fence?: FenceMode
}

/** Limits, in characters, for checking a written paragraph by parsing it again, which is slow. */
export const RUN_BUDGET = {
  /** Paragraphs up to this length are checked as a whole. */
  whole: 8_000,
  /**
   * In longer paragraphs, only doubtful lines are checked. If they exceed this total, they are
   * escaped without a check.
   */
  read: 24_000,
}

const MAX_ESCAPE_CHECKS = 8

const MAY_START_BLOCK = /^[ \t]*[\d#>+\-*_`~<[=:|]/
const THEMATIC_BREAK = /^(?:(?:-[ \t]*){3,}|(?:_[ \t]*){3,}|(?:\*[ \t]*){3,})$/
const FENCE = /^(?:`{3,}|~{3,})/
const UNDERLINE = /^(?:=+|-+)[ \t]*$/
const DELIMITER_ROW = /^[|:-][|:\- \t]*$/
const DELIMITER_LIKE = /^[ \t]*[|:=-][|:=\- \t]*$/

export function escapeBlockStart(line: string, start: LineStart): string {
  if (!MAY_START_BLOCK.test(line)) return line
  const text = line.trimStart()
  return line.slice(0, line.length - text.length) + escapedStart(text, start)
}

export function startsHtmlBlock(line: string, isFirst: boolean): boolean {
  if (!/^[ \t]*<[a-z!?/]/i.test(line)) return false
  const endings = ['', '\nx']
  if (endings.some((end) => blockTypes(line + end)[0] === 'html')) return true
  return !isFirst && endings.some((end) => blockTypes(`a\n${line}${end}`)[1] === 'html')
}

/** Escapes the lines of a paragraph so that it stays one paragraph. */
export function escapeRun(texts: readonly string[], fence: FenceMode): string[] {
  const lines: string[] = []
  for (const text of texts) {
    const previous = lines.at(-1)
    lines.push(escapeBlockStart(text, { isFirst: lines.length === 0, previous, fence }))
  }
  const candidates = lines.flatMap((line, index) =>
    index > 0 && DELIMITER_LIKE.test(line) && /[-=]/.test(line) ? [index] : [],
  )
  if (candidates.length === 0) return lines
  const escaped = [...lines]
  for (const index of candidates) escaped[index] = withDelimiterEscaped(lines[index] ?? '')
  if (sizeOfRun(lines) > RUN_BUDGET.whole) return escaped
  if (isOneParagraph(lines) || !isOneParagraph(escaped)) return lines
  return withFewerEscapes(escaped, lines, candidates)
}

export function sizeOfRun(lines: readonly string[]): number {
  return lines.reduce((size, line) => size + line.length + 1, 0)
}

/** Escapes "[x]" at the start of a list item, which would otherwise become a checkbox. */
export function escapeTaskBox(text: string): string {
  return text.replace(/^([ \t]*)\[(?=[ xX]\](?:[ \t]+\S|[ \t]*$))/, '$1\\[')
}

function escapedStart(text: string, { isFirst, previous, fence = 'careful' }: LineStart): string {
  if (/^(?:#{1,6}(?:\s|$)|>)/.test(text)) return `\\${text}`
  if (/^[-+*]\s/.test(text) || (isFirst && /^[-+*]$/.test(text))) return `\\${text}`
  if (THEMATIC_BREAK.test(text)) return `\\${text}`
  if (FENCE.test(text)) return escapeFence(text, fence)
  const number = (isFirst ? /^\d{1,9}(?=[.)](?:\s|$))/ : /^1(?=[.)]\s)/).exec(text)?.[0]
  if (number) return `${number}\\${text.slice(number.length)}`
  if (text.startsWith('<')) return startsHtmlBlock(text, isFirst) ? `\\${text}` : text
  if (isFirst) return startsDefinition(text) ? `\\${text}` : text
  if (previous === undefined) return text
  if (UNDERLINE.test(text) && blockTypes(`${previous}\n${text}`).includes('heading')) {
    return `\\${text}`
  }
  const isDelimiterRow = DELIMITER_ROW.test(text) && text.includes('-')
  return isDelimiterRow && blockTypes(`${previous}\n${text}`).includes('table')
    ? withDelimiterEscaped(text)
    : text
}

function escapeFence(text: string, mode: FenceMode): string {
  const run = FENCE.exec(text)?.[0] ?? ''
  const rest = text.slice(run.length)
  const firstEscaped = `\\${text}`
  if (mode === 'one' || !rest.includes(run.charAt(0))) return firstEscaped
  const meant = readInline(text)
  if (readsAs(firstEscaped, meant)) return firstEscaped
  const allEscaped = run.replace(/./g, '\\$&') + rest
  if (run.startsWith('~') || readsAs(allEscaped, meant)) return allEscaped
  // Needs no backslash, because "```a`b" doesn't start a code block.
  return text
}

function readInline(text: string): Inline[] | null {
  const { nodes, state } = parseInlineText(text)
  return state.unsupported ? null : nodes
}

function readsAs(text: string, meant: Inline[] | null): boolean {
  const nodes = readInline(text)
  return nodes !== null && meant !== null && inlinesEqual(nodes, meant)
}

function startsDefinition(text: string): boolean {
  if (!/^\[(?:\\.|[^[\]\\])+\]:/.test(text)) return false
  return ['', '\nx'].some((end) => blockTypes(text + end)[0] === 'def')
}

function withDelimiterEscaped(line: string): string {
  return line.includes('|') ? line.replace('|', '\\|') : line.replace(/[^ \t]/, '\\$&')
}

function withFewerEscapes(
  escaped: readonly string[],
  plain: readonly string[],
  candidates: readonly number[],
): string[] {
  const fewest = [...escaped]
  for (const index of candidates.slice(0, MAX_ESCAPE_CHECKS)) {
    fewest[index] = plain[index] ?? ''
    if (!isOneParagraph(fewest)) fewest[index] = escaped[index] ?? ''
  }
  return fewest
}

function isOneParagraph(lines: readonly string[]): boolean {
  const types = blockTypes(lines.join('\n')).filter((type) => type !== 'space')
  return types.length === 1 && types[0] === 'paragraph'
}

/** If the lexer fails, the text counts as HTML, so it is never taken for a plain paragraph. */
function blockTypes(text: string): string[] {
  try {
    return lexBlocks(text).map((token) => token.type)
  } catch {
    return ['html', 'html']
  }
}
