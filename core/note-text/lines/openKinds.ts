import { isWhiteSpace } from '../codePoints'

/** Kinds of Markdown markers that can affect another line, such as a "*" that is closed there. */
export const OPEN = { emphasis: 1, code: 2, link: 4, angle: 8, backslash: 16 } as const

const ANY_OPENING = /[\\`[<*_~]/
const OPENING_RUN = /\\[\s\S]?|`|\[|<|\*+|_+|~+/g
const WORD_CHARACTER = /[\p{L}\p{N}_]/u

type LineEdges = { atStart: boolean; atEnd: boolean }

/** The kinds of markers that the text may leave open, as `OPEN` bits. */
export function openKinds(text: string, { atStart, atEnd }: LineEdges): number {
  if (!ANY_OPENING.test(text)) return 0
  let open = 0
  for (const { 0: run, index } of text.matchAll(OPENING_RUN)) {
    const sign = run.charAt(0)
    const after = text.charAt(index + run.length) || (atEnd ? ' ' : 'a')
    if (sign === '\\') {
      if (run === '\\') open |= OPEN.backslash
    } else if (sign === '`') {
      open |= OPEN.code
    } else if (sign === '[') {
      open |= OPEN.link
    } else if (sign === '<') {
      if (after !== ' ') open |= OPEN.angle
    } else if (!isWhiteSpace(after)) {
      const before = text.charAt(index - 1) || (atStart ? ' ' : 'a')
      const insideWord = WORD_CHARACTER.test(before) && WORD_CHARACTER.test(after)
      if (sign !== '_' || !insideWord) open |= OPEN.emphasis
    }
  }
  return open
}
