import { firstCodePoint, lastCodePoint } from '../codePoints'
import { canEnclose, positionBetween } from '../marks/wordPosition'
import { type InlineToken, textToken } from './inlineTokens'

const LETTER = /^[\p{L}\p{N}]/u
const LETTER_AT_END = /[\p{L}\p{N}]$/u
const ONE_WORD = /^[\p{L}\p{M}\p{N}_]+$/u
/** Text after the underscores of a name, as in "__init__.py" or "/_ann_/". */
const NAME_GOES_ON = /^(?:[./@][\p{L}\p{N}_]|[/([])/u
/** Text before the underscores, as in "obj.__dict__". */
const NAME_CAME_BEFORE = /[\p{L}\p{N}_][./@]$|\/$/u

/** Text between underscores that contains another one, as in "__Xk9_4__". */
const NAME = /^_+[\p{L}\p{N}]+(?:_+[\p{L}\p{N}]+)+_+$/u
/** Shorter words with digits aren't passwords, as in "H**2**O". */
const MIN_PASSWORD_LENGTH = 8

/** In a product such as "4/3*pi*r^3", there is a factor on both sides of each star. */
const STAR_WITHOUT_FACTOR = /(?<![\p{L}\p{N})\]])\*|\*(?![\p{L}\p{N}([])/u
/** People emphasize parts of longer words, as in "un*believ*able", and of Chinese text, which has no spaces. */
const NO_FACTOR = /\p{L}{4}|[^\P{L}\p{Script=Latin}\p{Script=Greek}]/u

/**
 * Turns false emphasis back into text, as in "2*4, 3*6", "m*g*h", "__init__.py", "3~5, 6~8" or the password
 * "Blue*Heron*7".
 */
export function undoFalseEmphasis(lexed: InlineToken[]): InlineToken[] {
  if (!lexed.some(isEmphasis)) return lexed
  const literal = new Set(
    wordsIn(lexed).flatMap((word) => (isPassword(word) || isProduct(word) ? word.tokens : [])),
  )
  const tokens = lexed.map((token) => (literal.has(token) ? textToken(token.raw) : token))
  return tokens.flatMap((token, index) => {
    if (!isEmphasis(token)) return [token]
    if (!isFalseEmphasis(tokens, index)) return [token]
    const marker = textToken(token.raw.slice(0, markerLength(token)))
    return [marker, ...undoFalseEmphasis(token.tokens ?? []), marker]
  })
}

type Word = {
  written: string
  /** The tokens that contain no other words. */
  tokens: InlineToken[]
  /** Whether there are markers between its letters, and not only around it. */
  hasMarkersInside: boolean
}

function wordsIn(tokens: readonly InlineToken[]): Word[] {
  const words: Word[] = [{ written: '', tokens: [], hasMarkersInside: false }]
  for (const [index, token] of tokens.entries()) {
    const word = words.at(-1)
    const [first = '', ...others] = token.raw.split(/\s+/)
    if (!word) break
    word.written += first
    if (others.length > 0) {
      words.push({ written: others.at(-1) ?? '', tokens: [], hasMarkersInside: false })
      continue
    }
    word.tokens.push(token)
    const { open, close } = positionsOf(tokens, index)
    word.hasMarkersInside ||= isEmphasis(token) && (open !== 'edge' || close !== 'edge')
  }
  return words
}

/** Whether a word with markers inside is a password. Other programs escape some characters, but then all markers. */
function isPassword({ written, tokens, hasMarkersInside }: Word): boolean {
  if (!hasMarkersInside) return false
  if (!tokens.every((token) => isEmphasis(token) || ['text', 'escape'].includes(token.type)))
    return false
  const letters = written.replace(/[^\p{L}\p{N}]/gu, '')
  const isLong = letters.length >= MIN_PASSWORD_LENGTH
  return (isLong && /\p{N}/u.test(letters)) || tokens.some(({ type }) => type === 'escape')
}

function isProduct({ written, hasMarkersInside }: Word): boolean {
  return (
    hasMarkersInside &&
    written.includes('*') &&
    !STAR_WITHOUT_FACTOR.test(written) &&
    !NO_FACTOR.test(written)
  )
}

/** Emphasis written with markers rather than HTML tags. */
function isEmphasis({ type, openLength }: InlineToken): boolean {
  return (type === 'em' || type === 'strong' || type === 'del') && openLength === undefined
}

function markerLength({ type, raw }: InlineToken): number {
  return type === 'strong' || raw.startsWith('~~') ? 2 : 1
}

function isFalseEmphasis(tokens: readonly InlineToken[], index: number): boolean {
  const { raw = '' } = tokens[index] ?? {}
  const before = tokens[index - 1]?.raw ?? ''
  const after = tokens[index + 1]?.raw ?? ''
  if (raw.startsWith('_')) {
    return NAME.test(raw) || NAME_GOES_ON.test(after) || NAME_CAME_BEFORE.test(before.slice(-3))
  }
  const { open, close, inner } = positionsOf(tokens, index)
  const isSingleTilde = raw.startsWith('~') && !raw.startsWith('~~')
  if (isSingleTilde) return LETTER_AT_END.test(before) || LETTER.test(after)
  if (open === 'edge' && close === 'edge') return false
  // In "c*Q" above "t* = 1", the stars belong to two formulas.
  return inner.includes('\n') || !canEnclose(open, close, ONE_WORD.test(inner))
}

/** Where the markers of an emphasis token are, and the text between them. */
function positionsOf(tokens: readonly InlineToken[], index: number) {
  const [before = '', token, after = ''] = [
    tokens[index - 1]?.raw,
    tokens[index],
    tokens[index + 1]?.raw,
  ]
  const length = token ? markerLength(token) : 0
  const inner = token?.raw.slice(length, -length) ?? ''
  return {
    inner,
    open: positionBetween(lastCodePoint(before), firstCodePoint(inner)),
    close: positionBetween(lastCodePoint(inner), firstCodePoint(after)),
  }
}
