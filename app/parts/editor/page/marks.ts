import type { HighlightColor } from '@fendles/core/note-text/document'
import type { WordStyle } from './wordStyles'

/** A look of words, and the signs that give it to them. */
export type Mark = { style: WordStyle; color?: HighlightColor; open: string; close: string }

export const MARKS = {
  'mark.bold': { style: 'strong', open: '**', close: '**' },
  'mark.italic': { style: 'em', open: '*', close: '*' },
  'mark.underline': { style: 'underline', open: '++', close: '++' },
  'mark.strike': { style: 'del', open: '~~', close: '~~' },
  'mark.code': { style: 'code', open: '`', close: '`' },
  'highlight.yellow': { style: 'highlight', color: 'yellow', open: '==', close: '==' },
  'highlight.green': { style: 'highlight', color: 'green', open: '=={green}', close: '==' },
  'highlight.pink': { style: 'highlight', color: 'pink', open: '=={pink}', close: '==' },
  'highlight.blue': { style: 'highlight', color: 'blue', open: '=={blue}', close: '==' },
} as const satisfies Record<string, Mark>

export type MarkCommand = keyof typeof MARKS

export const MARK_COMMANDS = Object.keys(MARKS) as MarkCommand[]
