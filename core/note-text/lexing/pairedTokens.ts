import { firstCodePoint, lastCodePoint } from '../codePoints'
import { findMarkSpans, type MarkPiece, mayContainMarks } from '../marks/markSpans'
import { pairMarks } from '../marks/pairMarks'
import { type InlineToken, isTextToken, textToken } from './inlineTokens'
import { undoFalseEmphasis } from './typedEmphasis'

const EMPHASIS_TAGS = new Map([
  ['<strong>', 'strong'],
  ['<em>', 'em'],
  ['<del>', 'del'],
])
const EMPHASIS_END_TAGS = new Map([
  ['</strong>', 'strong'],
  ['</em>', 'em'],
  ['</del>', 'del'],
])

/** Adds the formatting that the lexer doesn't know: HTML tags for emphasis, and markers for underline and highlight. */
export function pairedTokens(lexed: InlineToken[], markBits = 0): InlineToken[] {
  const tokens = pairEmphasisTags(undoFalseEmphasis(lexed))
  if (!tokens.some((token) => isTextToken(token) && mayContainMarks(token.raw))) return tokens
  const joined = splitMarkersFromAddresses(joinTextTokens(tokens), markBits)
  const marked = pairMarks<InlineToken>(
    joined.map(pieceOf),
    {
      text: textToken,
      piece: (index) => joined[index] ?? textToken(''),
      mark: ({ mark, color, open, close }, inner) => ({
        type: mark,
        raw: '',
        color,
        tokens: inner,
        openLength: open.length,
        closeLength: close.length,
      }),
    },
    markBits,
  )
  return marked ?? joined
}

/** An address may end in "==", but in "==https://example.com==" the last "==" ends a highlight. */
function splitMarkersFromAddresses(tokens: InlineToken[], markBits: number): InlineToken[] {
  if (!tokens.some(isAddressWithMarker)) return tokens
  const cut = tokens.map((token) =>
    isAddressWithMarker(token) ? splitBeforeMarker(token) : [token],
  )
  const parts = cut.flat()
  const spans = findMarkSpans(parts.map(pieceOf), markBits)
  const closing = new Set(spans.map(({ close }) => parts[close.piece]))
  return tokens.flatMap((token, index) => {
    const [address, marker] = cut[index] ?? []
    return address && marker && closing.has(marker) ? [address, marker] : [token]
  })
}

function isAddressWithMarker({ type, raw }: InlineToken): boolean {
  return type === 'link' && /^[^[<].*(?:\+\+|==)$/.test(raw)
}

function splitBeforeMarker(token: InlineToken): InlineToken[] {
  const address = token.raw.slice(0, -2)
  const href = token.href?.slice(0, -2)
  return [
    { ...token, raw: address, text: address, href, tokens: [textToken(address)] },
    textToken(token.raw.slice(-2)),
  ]
}

function joinTextTokens(tokens: readonly InlineToken[]): InlineToken[] {
  const joined: InlineToken[] = []
  for (const token of tokens) {
    const last = joined.at(-1)
    if (last && isTextToken(last) && isTextToken(token)) {
      joined[joined.length - 1] = textToken(last.raw + token.raw)
    } else {
      joined.push(token)
    }
  }
  return joined
}

function pieceOf(token: InlineToken): MarkPiece {
  if (isTextToken(token)) return { kind: 'text', text: token.raw }
  return { kind: 'other', ...edgesOfToken(token) }
}

/** The first and last character, without emphasis markers: "w" and "d" for "*word*". */
function edgesOfToken(token: InlineToken): { first: string; last: string } {
  const inner = ['strong', 'em', 'del'].includes(token.type) ? (token.tokens ?? []) : []
  const first = firstFound(inner, (nested) => edgesOfToken(nested).first)
  const last = first && firstFound([...inner].reverse(), (nested) => edgesOfToken(nested).last)
  if (first && last) return { first, last }
  return { first: firstCodePoint(token.raw), last: lastCodePoint(token.raw) }
}

function firstFound(tokens: readonly InlineToken[], edge: (token: InlineToken) => string): string {
  for (const token of tokens) {
    const found = edge(token)
    if (found) return found
  }
  return ''
}

type OpenTag = { kind: string; tag: InlineToken; inner: InlineToken[] }

function pairEmphasisTags(tokens: InlineToken[]): InlineToken[] {
  if (!tokens.some(isEmphasisTag)) return tokens
  const result: InlineToken[] = []
  const open: OpenTag[] = []
  const add = (...added: InlineToken[]) => {
    const target = open.at(-1)?.inner ?? result
    for (const token of added) target.push(token)
  }
  for (const token of tokens) {
    const opens = token.type === 'html' ? EMPHASIS_TAGS.get(token.raw) : undefined
    const closes = token.type === 'html' ? EMPHASIS_END_TAGS.get(token.raw) : undefined
    const innermost = open.at(-1)
    if (opens) {
      open.push({ kind: opens, tag: token, inner: [] })
    } else if (closes && innermost?.kind === closes) {
      open.pop()
      add(pairedTag(innermost, token))
    } else {
      add(token)
    }
  }
  for (let unpaired = open.pop(); unpaired; unpaired = open.pop()) {
    add(unpaired.tag, ...unpaired.inner)
  }
  return result
}

function isEmphasisTag(token: InlineToken): boolean {
  return token.type === 'html' && (EMPHASIS_TAGS.has(token.raw) || EMPHASIS_END_TAGS.has(token.raw))
}

function pairedTag({ kind, tag, inner }: OpenTag, end: InlineToken): InlineToken {
  return {
    type: kind,
    raw: tag.raw + inner.map((token) => token.raw).join('') + end.raw,
    text: '',
    tokens: inner,
    openLength: tag.raw.length,
    closeLength: end.raw.length,
  }
}
