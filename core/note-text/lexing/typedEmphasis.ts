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

/** Turns false emphasis back into text, as in "2*4, 3*6", "__init__.py" or "3~5, 6~8". */
export function undoFalseEmphasis(tokens: InlineToken[]): InlineToken[] {
  if (!tokens.some(isEmphasis)) return tokens
  return tokens.flatMap((token, index) => {
    if (!isEmphasis(token)) return [token]
    const before = tokens[index - 1]?.raw ?? ''
    const after = tokens[index + 1]?.raw ?? ''
    if (!isFalseEmphasis(token, before, after)) return [token]
    const marker = textToken(token.raw.slice(0, markerLength(token)))
    return [marker, ...undoFalseEmphasis(token.tokens ?? []), marker]
  })
}

/** Emphasis written with markers rather than HTML tags. */
function isEmphasis({ type, openLength }: InlineToken): boolean {
  return (type === 'em' || type === 'strong' || type === 'del') && openLength === undefined
}

function markerLength({ type, raw }: InlineToken): number {
  return type === 'strong' || raw.startsWith('~~') ? 2 : 1
}

function isFalseEmphasis(token: InlineToken, before: string, after: string): boolean {
  const { raw } = token
  if (raw.startsWith('_')) {
    return NAME_GOES_ON.test(after) || NAME_CAME_BEFORE.test(before.slice(-3))
  }
  const length = markerLength(token)
  if (raw.startsWith('~') && length === 1) return LETTER_AT_END.test(before) || LETTER.test(after)
  const end = raw.length - length
  const open = positionBetween(lastCodePoint(before), firstCodePoint(raw.slice(length, length + 2)))
  const close = positionBetween(lastCodePoint(raw.slice(end - 2, end)), firstCodePoint(after))
  if (open === 'edge' && close === 'edge') return false
  return !canEnclose(open, close, ONE_WORD.test(raw.slice(length, end)))
}
