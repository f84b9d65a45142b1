import type { EditorState, Line } from '@codemirror/state'
import { type LineStart, lineStartOf } from '@fendles/core/note-text/lineStart'
import { styledPartsBetween } from './styledParts'

/**
 * Reads the markers at the start of a line, such as "- ". Leaves out what only looks like a list item or quote, such as
 * "* * *", "24." below a paragraph, or ">:(".
 */
export function shownStartOf(state: EditorState, line: Line): LineStart {
  const start = lineStartOf(line.text)
  const parts = start.item || start.quote ? styledPartsBetween(state, line) : []
  const isQuote = () => parts.some((part) => part.kind === 'line' && part.style === 'quote')
  if (start.quote && !isQuote()) return lineStartOf('')
  if (!start.item || parts.some(({ kind }) => kind === 'marker')) return start
  return { ...start, item: null, length: start.quote.length }
}
