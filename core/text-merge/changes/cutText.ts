import { lastCodePoint } from '../../note-text/codePoints'
import { at, intAt } from '../at'
import { isListMark } from '../diff/listMark'

/** A text as the merge reads it. */
export type CutText = {
  text: string
  /** Words, line breaks and single characters, each with the spaces before it. */
  tokens: string[]
  /** Per token: itself, and for a line break right after others how many there are by then. */
  exact: string[]
  /** The same without the leading spaces. */
  keys: string[]
  /** Where each token begins, and the length of the text as one more entry. */
  starts: Int32Array
}

const SPACES = /^[ \t\v\f\u00a0\u1680\u2000-\u200a\u202f\u205f\u3000\ufeff]*/
/** Written without spaces between words, so each character is a word of its own. */
const UNSPACED =
  '\\p{Script=Han}\\p{Script=Hiragana}\\p{Script=Katakana}\\p{Script=Thai}\\p{Script=Lao}\\p{Script=Khmer}\\p{Script=Myanmar}'
const WORD = `(?:(?![${UNSPACED}])[\\p{L}\\p{N}_])`
/** Marks, joiners and skin tones belong to the character before them. */
const MARK = '[\\p{M}\\p{Emoji_Modifier}\\u200c\\u200d]'
const WHOLE_WORD = `${WORD}(?:${WORD}|${MARK})*`
/** A family of joined pictures is one picture. */
const CHARACTER = `.(?:${MARK}*\\u200d\\p{Extended_Pictographic})*${MARK}*`
const TOKEN = new RegExp(
  `${SPACES.source.slice(1)}(?:\\r\\n|[\\r\\n]|${WHOLE_WORD}|${CHARACTER}|$)`,
  'gsu',
)
const VALUE = new RegExp(
  `(?<!${WORD}|${MARK})${WHOLE_WORD}(?:(?:[.:/@'’&=?%#-]+|,(?=\\p{N}))${WHOLE_WORD})+`,
  'gu',
)
const STARTS_WITH_WORD = new RegExp(`^${WORD}`, 'u')
const RUNS_ON = new RegExp(`^(?:${WORD}|${MARK}|[${UNSPACED}\\p{Regional_Indicator}])`, 'u')

export function cut(text: string): CutText {
  const tokens = text.match(TOKEN) ?? []
  // The pattern also matches the nothing at the end of the text.
  if (tokens.at(-1) === '') tokens.pop()

  const exact: string[] = []
  const keys: string[] = []
  const starts = new Int32Array(tokens.length + 1)
  let start = 0
  let breaks = 0
  tokens.forEach((token, index) => {
    starts[index] = start
    start += token.length
    breaks = endsLine(token) ? breaks + 1 : 0
    const count = breaks > 1 ? `${breaks}\u0001` : ''
    exact.push(count + token)
    keys.push(count + token.replace(SPACES, ''))
  })
  starts[tokens.length] = text.length
  return { text, tokens, exact, keys, starts }
}

export function textBetween({ text, starts }: CutText, from: number, to: number): string {
  return text.slice(intAt(starts, from), intAt(starts, to))
}

/** Whether a token, or any text, ends with a line break. */
export function endsLine(text: string): boolean {
  return text.endsWith('\n') || text.endsWith('\r')
}

/** Whether a text begins with a line break, white space aside. */
export function startsWithBreak(text: string): boolean {
  return /^[^\S\r\n]*[\r\n]/.test(text)
}

export function isBreakAt({ keys }: CutText, index: number): boolean {
  return endsLine(keys[index] ?? '')
}

export function isLineStart(cutText: CutText, index: number): boolean {
  return index === 0 || isBreakAt(cutText, index - 1)
}

export function isLineEnd(cutText: CutText, index: number): boolean {
  return index === cutText.tokens.length || isBreakAt(cutText, index)
}

/** For every token index: the first token of its line, the line break that ends it, its number. */
export type LineBounds = { from: Int32Array; to: Int32Array; number: Int32Array }

export function lineBoundsOf(cutText: CutText): LineBounds {
  const count = cutText.tokens.length
  const from = new Int32Array(count + 1)
  const to = new Int32Array(count + 1).fill(count)
  const number = new Int32Array(count + 1)
  for (let index = 1; index <= count; index++) {
    const isNewLine = isBreakAt(cutText, index - 1)
    from[index] = isNewLine ? index : intAt(from, index - 1)
    number[index] = intAt(number, index - 1) + Number(isNewLine)
  }
  for (let index = count - 1; index >= 0; index--) {
    to[index] = isBreakAt(cutText, index) ? index : intAt(to, index + 1)
  }
  return { from, to, number }
}

/** A word itself, not punctuation, a line break or the tick of a checklist box. */
export function isWordPiece(keys: readonly string[], index: number): boolean {
  const key = at(keys, index)
  return !endsLine(key) && startsWithWord(key) && !isListMark(keys, index)
}

/** Times, prices, dates, addresses: words and numbers that marks hold together. */
export function valuesIn(text: string): RegExpExecArray[] {
  return [...text.matchAll(VALUE)]
}

export function startsWithWord(text: string): boolean {
  return STARTS_WITH_WORD.test(text)
}

/** Whether two texts side by side would read as one word, or as a symbol stuck to a word. */
export function jams(left: string, right: string): boolean {
  if (left === '' || right === '') return false
  const last = lastCodePoint(left)
  return (
    (RUNS_ON.test(last) && RUNS_ON.test(right)) ||
    (/[\p{P}\p{S}]/u.test(last) && /^\p{L}/u.test(right))
  )
}
