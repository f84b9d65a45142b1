import { ChangeSet, type EditorState, Text, type TransactionSpec } from '@codemirror/state'
import { linkedFileId } from '@fendles/core/files/fileLinks'
import { heldSpaces, lettersFor, releaseSpaces } from './heldSpaces'
import { lineStartOf } from './lineStart'
import { wordLinesIn } from './linesIn'
import type { Range } from './looks'
import { MARK_COMMANDS, MARKS, type Mark, type MarkCommand } from './marks'
import { looksOfNextText, toggleNextText } from './nextText'
import { movedWords, type StyledWords, styledWordsOf } from './wordStyles'

/** The chosen words of one line, among all that has a look of its own there. */
export type Piece = Range & { styled: readonly StyledWords[] }

export type Change = { from: number; to?: number; insert?: string }

const ONLY_SIGNS = /^[*+~=`]*$/

type LinkedWords = Extract<StyledWords, { style: 'link' }>

/** Changes the look of the chosen words, of the word around the caret, or of what is typed next. */
export function toggleMark(state: EditorState, command: MarkCommand): TransactionSpec {
  const mark = MARKS[command]
  const chosen = chosenRange(state)
  if (chosen.from === chosen.to) {
    const left = looksOfNextText(state).length > 0 ? null : markAtCaret(state, mark)
    return left ? leaveWords(state, left) : toggleNextText(state, command)
  }
  const pieces = piecesOf(state, chosen)
  const change = pieces.every((piece) => isMarked(piece, mark)) ? withoutMark : withMark
  const changes = state.changes(
    pieces.flatMap((piece) => {
      // Beside punctuation, signs may be plain text. Around whole words they never are.
      const ways = [piece, withWholeWords(state, piece)].map((words) => change(state, words, mark))
      return (
        ways.map((way) => onLine(state, piece, way)).find((way) => way.keepsWords)?.changes ?? []
      )
    }),
  )
  const { anchor, head } = state.selection.main
  const side = anchor <= head ? 1 : -1
  return {
    changes,
    selection: {
      anchor: changes.mapPos(anchor, side),
      head: changes.mapPos(head, anchor === head ? side : -side),
    },
    userEvent: 'input.format',
  }
}

/** Of the selection. All of a long note can't be read for every frame in which it changes. */
const MOST_READ = 5000

/** The looks that all chosen words have, or what is typed at the caret. */
export function marksAround(state: EditorState): MarkCommand[] {
  const { empty, from, to } = state.selection.main
  const next = looksOfNextText(state)
  const pieces = piecesOf(state, { from, to: Math.min(to, from + MOST_READ) })
  return MARK_COMMANDS.filter((command) => {
    const mark = MARKS[command]
    if (empty) return next.includes(command) || markAtCaret(state, mark) !== undefined
    return pieces.length > 0 && pieces.every((piece) => isMarked(piece, mark))
  })
}

/**
 * The link in which the selection or the caret stands. A link ends with its line, so over several lines
 * it is one in each.
 */
export function linksAround(state: EditorState): LinkedWords[] {
  const { main } = state.selection
  const chosen = main.empty ? [main] : piecesOf(state, main)
  const links = chosen.flatMap((words) => linkAround(state, words) ?? [])
  const isOne = links.length === chosen.length && links.every(({ href }) => href === links[0]?.href)
  return isOne ? links : []
}

function linkAround(state: EditorState, { from, to }: Range): LinkedWords | undefined {
  return styledOnLine(state, from).find(
    (words): words is LinkedWords =>
      words.style === 'link' &&
      linkedFileId(words.href) === null &&
      words.from <= from &&
      to <= words.to,
  )
}

/** The selection without the spaces at its ends. Inside a word, the caret chooses that word. */
export function chosenRange(state: EditorState): Range {
  const { main } = state.selection
  const word = main.empty ? state.wordAt(main.head) : null
  // At its end, one goes on writing.
  if (word && word.from < main.head && main.head < word.to) return word
  return trimmed(state, main) ?? { from: main.head, to: main.head }
}

export function piecesOf(state: EditorState, chosen: Range): Piece[] {
  return wordLinesIn(state, chosen).flatMap((line) => {
    const start = line.from + lineStartOf(line.text).length
    const words = trimmed(state, {
      from: Math.max(start, chosen.from),
      to: Math.min(line.to, chosen.to),
    })
    const styled = styledOnLine(state, line.from)
    return words ? [{ ...withWholeSigns(words, styled), styled }] : []
  })
}

function styledOnLine(state: EditorState, at: number): StyledWords[] {
  const line = state.doc.lineAt(at)
  const start = line.from + lineStartOf(line.text).length
  const held = heldSpaces(state)
  const text =
    held && line.from <= held.from && held.to <= line.to
      ? state.sliceDoc(start, held.from) + lettersFor(held) + state.sliceDoc(held.to, line.to)
      : state.sliceDoc(start, line.to)
  return styledWordsOf(text).map((words) => movedWords(words, start))
}

function trimmed(state: EditorState, { from, to }: Range): Range | null {
  const words = state.sliceDoc(from, to)
  const start = from + words.length - words.trimStart().length
  const end = from + words.trimEnd().length
  return start < end ? { from: start, to: end } : null
}

/** Who chooses styled words and more takes both of their signs along, also those that are hidden. */
function withWholeSigns(chosen: Range, styled: readonly StyledWords[]): Range {
  return styled.toReversed().reduce(({ from, to }, words) => {
    const hasWords = from <= words.wordsFrom && words.wordsTo <= to
    const hasMore = from < words.wordsFrom || words.wordsTo < to
    if (!hasWords || !hasMore) return { from, to }
    return { from: Math.min(from, words.from), to: Math.max(to, words.to) }
  }, chosen)
}

function withWholeWords(state: EditorState, { from, to, styled }: Piece): Piece {
  const line = state.doc.lineAt(from)
  const start = line.from + lineStartOf(line.text).length
  const before = /\S*$/.exec(state.sliceDoc(start, from))?.[0].length ?? 0
  const after = /^\S*/.exec(state.sliceDoc(to, line.to))?.[0].length ?? 0
  return { ...withWholeSigns({ from: from - before, to: to + after }, styled), styled }
}

/** Changes of one line in their order, and whether it reads as before, whatever its words look like. */
function onLine(state: EditorState, { from: at }: Piece, changes: readonly Change[]) {
  const line = state.doc.lineAt(at)
  const moved = changes.map(({ from, to = from, insert }) => ({
    from: from - line.from,
    to: to - line.from,
    insert,
  }))
  const set = ChangeSet.of(moved, line.length)
  const ordered: Change[] = []
  set.iterChanges((from, to, _newFrom, _newTo, inserted) => {
    ordered.push({ from: line.from + from, to: line.from + to, insert: inserted.toString() })
  }, true)
  const after = set.apply(Text.of([line.text])).toString()
  return { changes: ordered, keepsWords: wordsSeen(after) === wordsSeen(line.text) }
}

function wordsSeen(line: string): string {
  const text = line.slice(lineStartOf(line).length)
  const styled = styledWordsOf(text)
  const isSign = (at: number) =>
    styled.some(
      ({ from, to, wordsFrom, wordsTo }) =>
        (from <= at && at < wordsFrom) || (wordsTo <= at && at < to),
    )
  return Array.from({ length: text.length }, (_, at) => (isSign(at) ? '' : text[at])).join('')
}

function hasLook(words: StyledWords, { style, color }: Mark): boolean {
  return words.style === style && (words.style !== 'highlight' || words.color === color)
}

function isMarked({ from, to, styled }: Piece, mark: Mark): boolean {
  return styled.some((words) => hasLook(words, mark) && words.from <= from && to <= words.to)
}

function markAtCaret(state: EditorState, mark: Mark): StyledWords | undefined {
  const { head } = state.selection.main
  return styledOnLine(state, head).find(
    (words) => hasLook(words, mark) && words.wordsFrom <= head && head <= words.wordsTo,
  )
}

/** Lets one write on without the look of the words around the caret. */
function leaveWords(state: EditorState, words: StyledWords): TransactionSpec {
  const { head } = state.selection.main
  const held = heldSpaces(state)
  if (held) {
    return {
      changes: releaseSpaces(state),
      selection: { anchor: held.signsTo },
      userEvent: 'input.format',
    }
  }
  const isAtEnd = ONLY_SIGNS.test(state.sliceDoc(head, words.wordsTo))
  if (isAtEnd) return { selection: { anchor: words.to }, userEvent: 'select' }
  const changes = state.changes(cutOut(state, words, { from: head, to: head }))
  return {
    changes,
    selection: { anchor: changes.mapPos(head, head === words.wordsFrom ? -1 : 1) },
    userEvent: 'input.format',
  }
}

function withoutMark(state: EditorState, piece: Piece, mark: Mark): Change[] {
  return piece.styled
    .filter((words) => hasLook(words, mark) && words.from < piece.to && piece.from < words.to)
    .flatMap((words) => cutOut(state, words, piece))
}

/** Takes their look from the chosen ones of some words, and leaves it to those before and after. */
function cutOut(state: EditorState, words: StyledWords, chosen: Range): Change[] {
  const rest = (from: number, to: number) =>
    ONLY_SIGNS.test(state.sliceDoc(from, to)) ? null : trimmed(state, { from, to })
  const before = rest(words.wordsFrom, chosen.from)
  const after = rest(chosen.to, words.wordsTo)
  const open = state.sliceDoc(words.from, words.wordsFrom)
  const close = state.sliceDoc(words.wordsTo, words.to)
  return [
    before ? { from: before.to, insert: close } : { from: words.from, to: words.wordsFrom },
    after ? { from: after.from, insert: open } : { from: words.wordsTo, to: words.to },
  ]
}

export function withMark(state: EditorState, piece: Piece, mark: Mark): Change[] {
  const touched = piece.styled.filter(
    (words) => words.style === mark.style && words.from <= piece.to && piece.from <= words.to,
  )
  const same = touched.filter((words) => hasLook(words, mark))
  // One pair of signs takes the place of those inside.
  const joined = {
    from: Math.min(piece.from, ...same.map(({ from }) => from)),
    to: Math.max(piece.to, ...same.map(({ to }) => to)),
  }
  const others = piece.styled.filter((words) => !touched.includes(words))
  const isCode = ({ from, to }: Range) =>
    others.some((words) => words.style === 'code' && words.wordsFrom <= from && to <= words.wordsTo)
  return [
    ...touched.flatMap((words) =>
      same.includes(words)
        ? [
            { from: words.from, to: words.wordsFrom },
            { from: words.wordsTo, to: words.to },
          ]
        : // Another pen takes the place of the first.
          cutOut(state, words, piece),
    ),
    ...uncrossed(joined, others)
      .flatMap((part) => trimmed(state, part) ?? [])
      .filter((part) => !isCode(part))
      .flatMap(({ from, to }) => [
        { from, insert: mark.open },
        { from: to, insert: mark.close },
      ]),
  ]
}

/** Signs must nest: a stretch that ends amid other styled words is parted at their edge. */
function uncrossed(range: Range, styled: readonly StyledWords[]): Range[] {
  const { from, to } = range
  const crossing = styled.find(
    (words) =>
      (words.from < from && from < words.to && words.to < to) ||
      (from < words.from && words.from < to && to < words.to),
  )
  if (!crossing) return [range]
  const signs =
    crossing.from < from
      ? { from: crossing.wordsTo, to: crossing.to }
      : { from: crossing.from, to: crossing.wordsFrom }
  return [
    ...uncrossed({ from, to: signs.from }, styled),
    ...uncrossed({ from: signs.to, to }, styled),
  ]
}
