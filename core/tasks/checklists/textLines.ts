import { lineEndAt, lineStartAt } from '../../values/wholeLines'

/** A line of a text without its line break. Offsets refer to the whole text. */
export type TextLine = { start: number; end: number; text: string }

export function linesOf(text: string): TextLine[] {
  let start = 0
  return text.split('\n').map((raw) => {
    const line = textLine(raw, start)
    start += raw.length + 1
    return line
  })
}

export function textLineAt(text: string, offset: number): TextLine {
  return textLine(lineAt(text, offset), lineStartAt(text, offset))
}

function textLine(raw: string, start: number): TextLine {
  const text = raw.endsWith('\r') ? raw.slice(0, -1) : raw
  return { start, end: start + text.length, text }
}

function lineAt(text: string, offset: number): string {
  return text.slice(lineStartAt(text, offset), lineEndAt(text, offset))
}

export type LineWords = { words: string; wordsStart: number; wordsEnd: number }

export function trimmedWords(stretch: string, start: number): LineWords {
  const words = stretch.trim()
  const wordsStart = start + stretch.length - stretch.trimStart().length
  return { words, wordsStart, wordsEnd: wordsStart + words.length }
}
