import { collapseWhitespace } from '../ids/textFolding'
import { removeInlineMarkup } from './inlineMarkup'
import { withoutMarkCharacters } from './marks/markCharacters'

type NoteText = string | null | undefined

const FENCE = /^\s*(?:```|~~~)/
const THEMATIC_BREAK = /^\s*([-*_])(?:\s*\1){2,}\s*$/
const CODE_OR_REFERENCE = /``[^`]+``|`[^`]+`|(?<=(?<!\\)(?:\\\\)*)&#(?:32|9);/g
const BLOCK_PREFIXES = [
  /^\s{0,3}#{1,6}(?:\s|$)/,
  /\s#+\s*$/,
  /^\s*[-*+]\s+\[[ xX]\]\s+/,
  /^\s*[-*+]\s+/,
  /^\s*\d+[.)]\s+/,
]

/** The whole text as one plain line. */
export function markdownToPreviewText(text: NoteText): string {
  return previewOf(linesOf(text))
}

/** The first line that has words, and the words of everything after it. */
export function markdownPreviewSplit(text: NoteText): { first: string; rest: string } {
  const lines = linesOf(text)
  const { first, next } = firstLineWithWords(lines)
  return { first, rest: previewOf(lines.slice(next)) }
}

export function markdownFirstMeaningfulLine(text: NoteText): string {
  return firstLineWithWords(linesOf(text)).first
}

/** Keeps line breaks and block prefixes. */
export function stripInlineMarkdown(text: NoteText): string {
  return text ? plainWords(withoutMarkCharacters(text)) : ''
}

/** The separators, which wrap the words that a search found, stay where they are. */
export function snippetWords(text: NoteText, separators = ''): string {
  return (text ?? '')
    .split('\n')
    .map((line) => plainWords(withoutMarkCharacters(line, separators)))
    .join('\n')
}

/** Notes write white space that Markdown would lose as "&#32;" and "&#9;". */
export function readWhitespaceReferences(text: string): string {
  if (!text.includes('&#')) return text
  return text.replace(CODE_OR_REFERENCE, (found) => {
    if (found.startsWith('`')) return found
    return found === '&#9;' ? '\t' : ' '
  })
}

function linesOf(text: NoteText): string[] {
  return text ? text.split(/\r\n?|\n/) : []
}

function plainWords(text: string): string {
  return removeInlineMarkup(readWhitespaceReferences(text))
}

function firstLineWithWords(lines: string[]): { first: string; next: number } {
  for (const [index, line] of lines.entries()) {
    const first = previewOf([line])
    if (first !== '') return { first, next: index + 1 }
  }
  return { first: '', next: lines.length }
}

function previewOf(lines: string[]): string {
  const words = lines
    .filter((line) => !FENCE.test(line))
    .map((line) => withoutMarkCharacters(withoutBlockPrefix(line)))
    .join(' ')
  return collapseWhitespace(plainWords(collapseWhitespace(words)))
}

function withoutBlockPrefix(line: string): string {
  const unquoted = line.replace(/^\s*(?:>\s?)+/, '')
  // Before the bullets go, as "* * *" begins like a list item.
  if (THEMATIC_BREAK.test(unquoted)) return ''
  const words = BLOCK_PREFIXES.reduce((rest, prefix) => rest.replace(prefix, ''), unquoted)
  if (THEMATIC_BREAK.test(words) || isTableRule(words)) return ''
  return words.replaceAll('|', ' ')
}

/** The row of hyphens under a table's head. */
function isTableRule(line: string): boolean {
  return line.includes('-') && line.lastIndexOf('|') > 0 && /^[\s:|-]+$/.test(line)
}
