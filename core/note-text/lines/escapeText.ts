import { lexInline } from '../lexing/lexer'
import { undoFalseEmphasis } from '../lexing/typedEmphasis'
import { MARK_RUN } from './pairingRuns'
import type { WriteContext } from './writeContext'
import { writerMemo } from './writerMemory'

const literalMemo = writerMemo<boolean>(400_000)

/**
 * "all" escapes every `ESCAPABLE` character. "minimal" does so only if the text would otherwise be
 * read as Markdown, such as "*tea*". "ticks" is like "minimal", but always escapes backticks.
 */
export type EscapeMode = 'minimal' | 'ticks' | 'all'

const ESCAPABLE = /[\\`*_~[\]<]/
/**
 * A backslash before a space needs no escape, and two of them would be read as the end of a formula's line. Spaces at the
 * end are written as "&#32;", which does need it.
 */
const EVERY_ESCAPABLE = /[`*_~[\]<]|\\(?! +\S)/g
const TABLE_REFERENCES: Record<string, string> = { '\n': '&#10;', '\r': '&#13;' }

export function escapeText(
  text: string,
  context: WriteContext,
  mode: EscapeMode,
  /** Which runs of "+" or "=" to escape, counted from 0: in "C++ is ++fun++", the runs 1 and 2. */
  pairingRuns?: ReadonlySet<number>,
): string {
  let escaped = text
  if (ESCAPABLE.test(text)) escaped = escapeSigns(text, context, mode)
  // Formatting between two dollar signs would be part of a formula.
  if (mode === 'all') escaped = escaped.replaceAll('$', '\\$')
  if (mode === 'all' && escaped.includes('@')) {
    escaped = escaped.replace(/(?<=[\w.+-])@/g, '\\@')
  }
  if (context.escapeMarkRuns || pairingRuns?.size) {
    let number = 0
    escaped = escaped.replace(MARK_RUN, (run) => {
      const isEscaped = context.escapeMarkRuns || pairingRuns?.has(number)
      number++
      return isEscaped ? run.replace(/./g, '\\$&') : run
    })
  }
  if (context.table) escaped = escaped.replaceAll('|', '\\|')
  if (escaped.includes('&#')) escaped = escaped.replace(/&(?=#(?:32|9|10|13);)/g, '\\&')
  if (escaped.includes('\t')) escaped = escaped.replaceAll('\t', '&#9;')
  return context.table ? withLineReferences(escaped) : escaped
}

/** A table cell must be on one line, so line breaks are written as character references. */
export function withLineReferences(text: string): string {
  return text.replace(/[\n\r]/g, (character) => TABLE_REFERENCES[character] ?? character)
}

function isLiteralInline(text: string): boolean {
  return literalMemo.remember(text, () => {
    try {
      const tokens = undoFalseEmphasis(lexInline(text))
      return (
        tokens.every((token) => token.type === 'text') &&
        tokens.map((token) => token.raw).join('') === text
      )
    } catch {
      return false
    }
  })
}

function escapeSigns(text: string, { inLink }: WriteContext, mode: EscapeMode): string {
  if (mode === 'all' || !isLiteralInline(text)) return text.replace(EVERY_ESCAPABLE, '\\$&')
  const ticked = mode === 'ticks' ? text.replace(/(?<!\\)(\\*)`/g, '$1$1\\`') : text
  return inLink ? ticked.replace(/[[\]]/g, '\\$&') : ticked
}
