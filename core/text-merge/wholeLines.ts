import type { TextRange } from './line-up/lineUpShape'

/** The lines that a range touches, from the start of the first to the end of the last. */
export function wholeLines(text: string, { from, to }: TextRange): TextRange {
  const start = from <= 0 ? 0 : text.lastIndexOf('\n', from - 1) + 1
  const end = text.indexOf('\n', to)
  return { from: start, to: end === -1 ? text.length : end }
}
