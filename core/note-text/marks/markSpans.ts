import { firstCodePoint, isPunctuation, isWhiteSpace, lastCodePoint } from '../codePoints'
import { HIGHLIGHT_COLORS, type HighlightColor, MARK_BIT, type MarkKind } from '../document'

/** Words that may hold signs, or anything else, of which only the edges are seen. */
export type MarkPiece =
  { kind: 'text'; text: string } | { kind: 'other'; first: string; last: string }

type SignPlace = { piece: number; at: number; length: number }

export type MarkSpan = {
  mark: MarkKind
  color: HighlightColor
  open: SignPlace
  close: SignPlace
}

type Sign = SignPlace & {
  mark: MarkKind
  color: HighlightColor
  canOpen: boolean
  canClose: boolean
  /** The closing half of a run that closes one highlight and opens the next. */
  touches: boolean
}

export function mayHoldMarks(text: string): boolean {
  return text.includes('++') || text.includes('==')
}

/** Pairs the signs of underline and highlight the way Markdown pairs emphasis. */
export function findMarkSpans(pieces: readonly MarkPiece[], markBits = 0): MarkSpan[] {
  if (!pieces.some((piece) => piece.kind === 'text' && mayHoldMarks(piece.text))) return []
  const signs = findSigns(pieces, markBits)
  const spans = signs.length < 2 ? [] : pairSigns(signs, pieces)
  return spans.sort((a, b) => a.open.piece - b.open.piece || a.open.at - b.open.at)
}

function findSigns(pieces: readonly MarkPiece[], markBits: number): Sign[] {
  const signs: Sign[] = []
  const after = edgesAfter(pieces)
  let before = ' '
  pieces.forEach((piece, index) => {
    if (piece.kind === 'other') {
      before = piece.last || before
      return
    }
    const edges = { before, after: after[index] ?? ' ' }
    if (mayHoldMarks(piece.text))
      addSigns(signs, { text: piece.text, piece: index, edges, markBits })
    before = lastCodePoint(piece.text) || before
  })
  return signs
}

/** What each piece sees after itself; pieces without edges are looked through. */
function edgesAfter(pieces: readonly MarkPiece[]): string[] {
  const after: string[] = []
  let seen = ' '
  for (let index = pieces.length - 1; index >= 0; index--) {
    after[index] = seen
    const piece = pieces[index]
    seen = (piece?.kind === 'text' ? firstCodePoint(piece.text) : piece?.first) || seen
  }
  return after
}

type SignText = {
  text: string
  piece: number
  edges: { before: string; after: string }
  markBits: number
}

function addSigns(signs: Sign[], words: SignText): void {
  const { text, markBits } = words
  let end = 0
  for (let at = 0; at < text.length; at = end) {
    const character = text[at]
    end = at + 1
    if (character !== '+' && character !== '=') continue
    while (text[end] === character) end++
    const length = end - at
    const mark = character === '+' ? 'underline' : 'highlight'
    if (markBits & MARK_BIT[mark]) continue

    const color = mark === 'highlight' ? colorAt(text, end) : undefined
    const closing: FoundSign = { at, length: 2, mark, color: 'yellow' }
    if (length === 2 && (!color || color === 'yellow')) {
      signs.push(signOf(words, closing))
    } else if (color && (length === 2 || length === 4)) {
      if (length === 4) signs.push(signOf(words, { ...closing, touches: true }))
      const opening = { at: end - 2, length: `=={${color}}`.length, color, onlyOpens: true }
      signs.push(signOf(words, { ...opening, mark }))
    }
  }
}

type FoundSign = Pick<Sign, 'at' | 'length' | 'mark' | 'color'> & {
  touches?: boolean
  onlyOpens?: boolean
}

/** Whether a sign may open or close a mark depends on the characters around it. */
function signOf({ text, piece, edges }: SignText, found: FoundSign): Sign {
  const { at, length, mark, color, touches = false, onlyOpens = false } = found
  const end = at + length
  const before = lastCodePoint(text.slice(Math.max(0, at - 2), at)) || edges.before
  const after = firstCodePoint(text.slice(end, end + 2)) || edges.after
  const spaceBefore = isWhiteSpace(before)
  const spaceAfter = isWhiteSpace(after)
  const signBefore = isPunctuation(before)
  const signAfter = isPunctuation(after)
  const canOpen = !spaceAfter && (!signAfter || spaceBefore || signBefore)
  const canClose = !onlyOpens && !spaceBefore && (!signBefore || spaceAfter || signAfter)
  return { piece, at, length, mark, color, touches, canOpen, canClose }
}

function colorAt(text: string, at: number): HighlightColor | undefined {
  if (text[at] !== '{') return undefined
  return HIGHLIGHT_COLORS.find((color) => text.startsWith(`{${color}}`, at))
}

function pairSigns(signs: readonly Sign[], pieces: readonly MarkPiece[]): MarkSpan[] {
  const spans: MarkSpan[] = []
  // One stack a mark, so that finding an opener never walks over the other mark's openers.
  const openers: Record<MarkKind, Sign[]> = { underline: [], highlight: [] }
  for (let index = 0; index < signs.length; index++) {
    const sign = signs[index]
    if (!sign) break
    const own = openers[sign.mark]
    const next = sign.touches ? signs[index + 1] : undefined
    const opener = sign.canClose
      ? own.findLast((candidate) => !standsRightBefore(candidate, sign, pieces))
      : undefined
    if (next && next.color === (opener?.color ?? 'yellow')) {
      index++
    } else if (opener) {
      spans.push({
        mark: opener.mark,
        color: opener.color,
        open: place(opener),
        close: place(sign),
      })
      own.length = 0
      const other = openers[sign.mark === 'underline' ? 'highlight' : 'underline']
      while (other.length > 0 && isAfter(other.at(-1), opener)) other.pop()
    } else if (sign.canOpen) {
      own.push(sign)
    }
  }
  return spans
}

function place({ piece, at, length }: Sign): SignPlace {
  return { piece, at, length }
}

function isAfter(sign: Sign | undefined, other: Sign): boolean {
  if (!sign) return false
  return sign.piece > other.piece || (sign.piece === other.piece && sign.at > other.at)
}

function standsRightBefore(opener: Sign, sign: Sign, pieces: readonly MarkPiece[]): boolean {
  const end = opener.at + opener.length
  if (opener.piece === sign.piece) return end === sign.at
  const piece = pieces[opener.piece]
  if (sign.at > 0 || piece?.kind !== 'text' || end < piece.text.length) return false
  return pieces.slice(opener.piece + 1, sign.piece).every(isTransparent)
}

function isTransparent(piece: MarkPiece): boolean {
  return piece.kind === 'text' ? piece.text === '' : piece.first === '' && piece.last === ''
}
