import type { Inline } from '../document'
import { demoteMarks, isMark } from '../marks/markNodes'
import { mayContainMarks } from '../marks/markSpans'
import { parseInlineText } from '../reading/inlineReader'
import { someInline, someText } from '../someInline'
import { inlinesEqual, tidyInlines } from '../tidyInlines'
import { isBareLink, withAddressesAsLinks } from './bareAddresses'
import type { EscapeMode } from './escapeText'
import { type EmphasisStyle, spellLine } from './inlineWriter'
import type { WriteContext } from './writeContext'

export type WrittenLine = {
  text: string
  /** `OPEN` bits (openKinds.ts) for markers that could pair with a marker on another line. */
  open: number
  /** How emphasis is written. Missing means "star". */
  style?: EmphasisStyle
  /** The options used instead, if the line couldn't be written with the requested ones. */
  context?: WriteContext
  /** What the text parses as, if that differs from the line. */
  reads?: Inline[]
  /** The text was written from `demoteMarks(line)` instead of the line itself. */
  demoted?: boolean
  /** No spelling was found that parses back exactly, so the text is the simplest one. */
  inexact?: boolean
}

const MARKDOWN_STYLES: readonly EmphasisStyle[] = [
  'star',
  'underscore',
  'italic-underscore',
  'bold-underscore',
]
const MODES: readonly EscapeMode[] = ['minimal', 'all']

const MAX_SEARCH_CHARACTERS = 200_000
const MIN_ATTEMPTS = 3

/** Tries ways to write a line as Markdown, simplest first, until one parses back to that line. */
export function writeCarefully(line: Inline[], context: WriteContext): WrittenLine {
  return (
    spellingThatReadsBack(line, context) ??
    writeReplacement(line, withAddressesAsLinks(line), context) ??
    spellingInHtml(line, context) ??
    writtenAsItReads(line, context)
  )
}

export function readsBackAs(text: string, line: Inline[], { table }: WriteContext): boolean {
  // Text with a line break is assumed to parse back. A check would need the whole paragraph.
  if (text.includes('\n')) return true
  const { nodes, state } = parseInlineText(text, { tableCell: table })
  return !state.unsupported && inlinesEqual(nodes, line)
}

function writeReplacement(
  line: Inline[],
  replacement: Inline[],
  context: WriteContext,
): WrittenLine | null {
  if (replacement === line) return null
  const reads = tidyInlines(replacement)
  const written = spellingThatReadsBack(reads, context) ?? spellingInHtml(reads, context)
  return written && { ...written, reads }
}

function writtenAsItReads(line: Inline[], context: WriteContext): WrittenLine {
  const plain = spell(line, { context, mode: 'minimal', style: 'star' }, context)
  const { nodes, state } = parseInlineText(plain.text, { tableCell: context.table })
  if (state.unsupported || inlinesEqual(nodes, line)) return { ...plain, inexact: true }
  return writeReplacement(line, nodes, context) ?? { ...plain, reads: nodes, inexact: true }
}

function spellingInHtml(line: Inline[], context: WriteContext): WrittenLine | null {
  const html = spell(line, { context, mode: 'all', style: 'html' }, context)
  return readsBackAs(html.text, line, context) ? html : null
}

type Attempt = { context: WriteContext; mode: EscapeMode; style: EmphasisStyle }

function spellingThatReadsBack(line: Inline[], context: WriteContext): WrittenLine | null {
  if (!context.marksAsWords && someInline(line, isMark)) {
    const demoted = tidyInlines(demoteMarks(line))
    const asWords = plainAttempts(demoted, { ...context, marksAsWords: true })
    const written = firstThatReadsBack(asWords, { spelled: demoted, line, context })
    if (written) return { ...written, demoted: true }
  }
  return firstThatReadsBack(attempts(line, context), { spelled: line, line, context })
}

type Search = { spelled: Inline[]; line: Inline[]; context: WriteContext }

function firstThatReadsBack(
  candidates: Iterable<Attempt>,
  { spelled, line, context }: Search,
): WrittenLine | null {
  let characters = 0
  let tried = 0
  for (const attempt of candidates) {
    const written = spell(spelled, attempt, context)
    if (readsBackAs(written.text, line, context)) return written
    characters += written.text.length
    tried++
    if (tried >= MIN_ATTEMPTS && characters > MAX_SEARCH_CHARACTERS) return null
  }
  return null
}

function* attempts(line: Inline[], context: WriteContext): Generator<Attempt> {
  yield* plainAttempts(line, context)
  const apart =
    !context.keepMarksApart && someInline(line, isMark)
      ? { ...context, keepMarksApart: true }
      : null
  if (apart) yield* styledAttempts(MARKDOWN_STYLES, [apart])
  const contexts = apart ? [context, apart] : [context]
  if (!context.escapeMarkRuns && someText(line, mayContainMarks)) {
    const escaping = contexts.map((one) => ({ ...one, escapeMarkRuns: true }))
    yield* styledAttempts(MARKDOWN_STYLES, escaping)
  }
  if (!context.plainLinks && someInline(line, isBareLink)) {
    const plain = { ...context, plainLinks: true }
    yield* attempts(line, plain)
  }
}

/** Spellings that work for most lines: few escapes, then all escapes, then other emphasis markers. */
function* plainAttempts(line: readonly Inline[], context: WriteContext): Generator<Attempt> {
  const contexts = [context]
  if (someInline(line, endsInBackslash)) contexts.push({ ...context, padBackslash: true })
  for (const mode of MODES) {
    for (const one of contexts) yield { context: one, mode, style: 'star' }
  }
  yield* styledAttempts(MARKDOWN_STYLES.slice(1), [context])
}

function* styledAttempts(
  styles: readonly EmphasisStyle[],
  contexts: readonly WriteContext[],
): Generator<Attempt> {
  for (const style of styles) {
    for (const context of contexts) {
      for (const mode of MODES) yield { context, mode, style }
    }
  }
}

function spell(line: readonly Inline[], attempt: Attempt, requested: WriteContext): WrittenLine {
  const { context, style } = attempt
  return {
    ...spellLine(line, attempt),
    ...(style !== 'star' && { style }),
    ...(context !== requested && { context }),
  }
}

function endsInBackslash(node: Inline): boolean {
  return node.type === 'code' && node.text.endsWith('\\')
}
