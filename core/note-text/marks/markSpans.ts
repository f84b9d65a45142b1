import {
  firstCodePoint,
  isPunctuation,
  isUnspaced,
  isWhiteSpace,
  lastCodePoint,
} from '../codePoints'
import { HIGHLIGHT_COLORS, type HighlightColor, MARK_BIT, type MarkKind } from '../document'
import { canEnclose, positionBetween, type WordPosition } from './wordPosition'

/** A piece of text that may contain markers, or other content of which only the edges matter. */
export type MarkPiece =
  { kind: 'text'; text: string } | { kind: 'other'; first: string; last: string }

type SignSpot = { piece: number; at: number; length: number }

export type MarkSpan = {
  mark: MarkKind
  color: HighlightColor
  open: SignSpot
  close: SignSpot
}

type Sign = SignSpot & {
  mark: MarkKind
  color: HighlightColor
  canOpen: boolean
  canClose: boolean
  position: WordPosition
  /** The index of the word next to the marker. Markers around the same word share it. */
  word: number
  /** The second half of a run that closes one highlight and opens the next. */
  touches: boolean
}

const NO_WORD = /[^\p{L}\p{M}\p{N}_]/u

export function mayHoldMarks(text: string): boolean {
  return text.includes('++') || text.includes('==')
}

/** Pairs the markers of underlines and highlights by the same rules as Markdown emphasis. */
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
  let word = 0
  pieces.forEach((piece, index) => {
    if (piece.kind === 'other') {
      if (NO_WORD.test(piece.first + piece.last)) word++
      before = piece.last || before
      return
    }
    const edges = { before, after: after[index] ?? ' ' }
    word = addSigns(signs, { text: piece.text, piece: index, edges, markBits, word })
    before = lastCodePoint(piece.text) || before
  })
  return signs
}

/** The character after each piece. Pieces without visible edges are skipped. */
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
  /** The index of the word in which the text begins. */
  word: number
}

/** Returns the index of the word in which the text ends. */
function addSigns(signs: Sign[], words: SignText): number {
  const { text, markBits } = words
  let word = words.word
  let counted = 0
  const countTo = (at: number) => {
    if (NO_WORD.test(text.slice(counted, at))) word++
  }
  const add = (found: FoundSign) => {
    countTo(found.at)
    counted = found.at + found.length
    signs.push(signOf({ ...words, word }, found))
  }
  let end = 0
  for (let at = nextSign(text, 0); at < text.length; at = nextSign(text, end)) {
    const character = text[at]
    end = at + 1
    while (text[end] === character) end++
    const length = end - at
    const mark = character === '+' ? 'underline' : 'highlight'
    if (markBits & MARK_BIT[mark]) continue

    const color = mark === 'highlight' ? colorAt(text, end) : undefined
    const closing: FoundSign = { at, length: 2, mark, color: 'yellow' }
    if (length === 2 && (!color || color === 'yellow')) {
      add(closing)
    } else if (color && (length === 2 || length === 4)) {
      if (length === 4) add({ ...closing, touches: true })
      add({ at: end - 2, length: `=={${color}}`.length, color, onlyOpens: true, mark })
    }
  }
  countTo(text.length)
  return word
}

function nextSign(text: string, from: number): number {
  let at = from
  while (at < text.length && text[at] !== '+' && text[at] !== '=') at++
  return at
}

type FoundSign = Pick<Sign, 'at' | 'length' | 'mark' | 'color'> & {
  touches?: boolean
  onlyOpens?: boolean
}

/** The surrounding characters determine whether a marker can open or close. */
function signOf({ text, piece, edges, word }: SignText, found: FoundSign): Sign {
  const { at, length, mark, color, touches = false, onlyOpens = false } = found
  const end = at + length
  const before = lastCodePoint(text.slice(Math.max(0, at - 2), at)) || edges.before
  const after = firstCodePoint(text.slice(end, end + 2)) || edges.after
  const spaceBefore = isWhiteSpace(before)
  const spaceAfter = isWhiteSpace(after)
  const signBefore = isPunctuation(before)
  const signAfter = isPunctuation(after)
  // In scripts without spaces, it is unclear which word a marker belongs to.
  const partsBefore = spaceBefore || signBefore || isUnspaced(before)
  const partsAfter = spaceAfter || signAfter || isUnspaced(after)
  const position = positionBetween(before, after)
  const isSign = position !== 'between-digits'
  const canOpen = isSign && !spaceAfter && (!signAfter || partsBefore)
  const canClose = isSign && !onlyOpens && !spaceBefore && (!signBefore || partsAfter)
  return { piece, at, length, mark, color, touches, canOpen, canClose, position, word }
}

function colorAt(text: string, at: number): HighlightColor | undefined {
  if (text[at] !== '{') return undefined
  return HIGHLIGHT_COLORS.find((color) => text.startsWith(`{${color}}`, at))
}

/** Openers inside words are kept separately, so that searching for one never scans many others. */
type Openers = { atEdges: Sign[]; inWords: Sign[] }

function pairSigns(signs: readonly Sign[], pieces: readonly MarkPiece[]): MarkSpan[] {
  const spans: MarkSpan[] = []
  const openers: Record<MarkKind, Openers> = {
    underline: { atEdges: [], inWords: [] },
    highlight: { atEdges: [], inWords: [] },
  }
  for (let index = 0; index < signs.length; index++) {
    const sign = signs[index]
    if (!sign) break
    const own = openers[sign.mark]
    const next = sign.touches ? signs[index + 1] : undefined
    const opener = sign.canClose ? openerFor(sign, own, pieces) : undefined
    if (next && next.color === (opener?.color ?? 'yellow')) {
      index++
    } else if (opener) {
      spans.push({
        mark: opener.mark,
        color: opener.color,
        open: spotOf(opener),
        close: spotOf(sign),
      })
      own.atEdges.length = 0
      own.inWords.length = 0
      const other = openers[sign.mark === 'underline' ? 'highlight' : 'underline']
      for (const stack of [other.atEdges, other.inWords]) {
        while (isAfter(stack.at(-1), opener)) stack.pop()
      }
    } else if (sign.canOpen) {
      const stack = sign.position === 'edge' ? own.atEdges : own.inWords
      stack.push(sign)
    }
  }
  return spans
}

function openerFor(
  sign: Sign,
  { atEdges, inWords }: Openers,
  pieces: readonly MarkPiece[],
): Sign | undefined {
  const isSpent = (opener: Sign | undefined) =>
    opener?.position === 'before-digit' && opener.word !== sign.word
  while (isSpent(inWords.at(-1))) inWords.pop()
  const nearest = [atEdges, inWords]
    .map((stack) => stack.findLast((opener) => !standsRightBefore(opener, sign, pieces)))
    .filter((opener) => opener !== undefined)
    .filter((opener) => canEnclose(opener.position, sign.position, opener.word === sign.word))
  const [first, second] = nearest
  return first && isAfter(second, first) ? second : first
}

function spotOf({ piece, at, length }: Sign): SignSpot {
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
