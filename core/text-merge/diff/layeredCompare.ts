import { intAt } from '../../values/at'
import type { TextEdit } from '../textEdits'
import { commonPrefix, commonSuffix } from './commonEnds'
import { countBreaks, equalMiddle } from './equalMiddle'
import { diffRunsCoarse, lineStarts, type Run, sharedIds, splitKeepingBreaks } from './runDiff'
import { shareBudget, type WorkBudget } from './workBudget'

/** `position` is the offset of `oldText` in the whole old text. */
type Piece = { oldText: string; newText: string; position: number }

type Level = 'lines' | 'words' | 'characters'
/** `join` makes one edit of changed characters that are close together. */
type CompareOptions = { budget: WorkBudget; join: boolean; level?: Level }

const FINER = { lines: 'words', words: 'characters' } as const
const WORDS = /\s+|[\p{L}\p{N}_]+|./gsu

/** Compares lines, then the words of changed lines, then the characters of changed words. */
export function compareInLayers(
  piece: Piece,
  { budget, join, level = 'lines' }: CompareOptions,
): TextEdit[] {
  const { oldText, newText, position } = withoutCommonEnds(piece)
  const replacement = { from: position, to: position + oldText.length, insert: newText }
  if (oldText === '' && newText === '') return []
  if (oldText === '' || newText === '' || budget.steps <= 0) return [replacement]

  const middle = level === 'lines' ? equalMiddle(oldText, newText) : null
  if (middle) {
    const { oldFrom, newFrom, length } = middle
    const oldTo = oldFrom + length
    const before = { oldText: oldText.slice(0, oldFrom), newText: newText.slice(0, newFrom) }
    const after = { oldText: oldText.slice(oldTo), newText: newText.slice(newFrom + length) }
    return [
      ...compareInLayers({ ...before, position }, { budget, join }),
      ...compareInLayers({ ...after, position: position + oldTo }, { budget, join }),
    ]
  }

  if (costOfSplitting(oldText, level) + costOfSplitting(newText, level) > budget.steps) {
    return [replacement]
  }
  const [a, b] = tokenize(oldText, newText, level)
  const found = diffRunsCoarse(a.ids, b.ids, budget, { anchors: level !== 'characters' })
  const runs = level === 'characters' && !join ? found : joinCloseRuns(found, a.starts, b.starts)

  const parts = runs.map((run) => {
    const from = intAt(a.starts, run.aFrom)
    const old = oldText.slice(from, intAt(a.starts, run.aTo))
    const insert = newText.slice(intAt(b.starts, run.bFrom), intAt(b.starts, run.bTo))
    return {
      piece: { oldText: old, newText: insert, position: position + from },
      edits: [{ from: position + from, to: position + from + old.length, insert }],
      size: old.length + insert.length,
    }
  })
  if (level !== 'characters') {
    const replacing = parts.filter(({ piece }) => piece.oldText !== '' && piece.newText !== '')
    shareBudget(budget, replacing, (part, share) => {
      part.edits = compareInLayers(part.piece, { budget: share, join, level: FINER[level] })
    })
  }
  return parts.flatMap((part) => part.edits)
}

function costOfSplitting(text: string, level: Level): number {
  return level === 'lines' ? countBreaks(text) / 2 : text.length / 8
}

function withoutCommonEnds({ oldText, newText, position }: Piece): Piece {
  const start = commonPrefix(oldText, newText)
  const end = commonSuffix(oldText, newText, Math.min(oldText.length, newText.length) - start)
  return {
    oldText: oldText.slice(start, oldText.length - end),
    newText: newText.slice(start, newText.length - end),
    position: position + start,
  }
}

/** Equal tokens have the same id. The last item of `starts` is the length of the text. */
type Tokens = { ids: Int32Array; starts: Int32Array }

function tokenize(oldText: string, newText: string, level: Level): [Tokens, Tokens] {
  if (level === 'characters') return [codePoints(oldText), codePoints(newText)]
  const cut = level === 'lines' ? splitKeepingBreaks : wordsOf
  const oldTokens = cut(oldText)
  const newTokens = cut(newText)
  const [a, b] = sharedIds(oldTokens, newTokens)
  return [
    { ids: a, starts: lineStarts(oldTokens, oldText.length) },
    { ids: b, starts: lineStarts(newTokens, newText.length) },
  ]
}

function wordsOf(text: string): string[] {
  return text.match(WORDS) ?? []
}

function codePoints(text: string): Tokens {
  const ids = new Int32Array(text.length)
  const starts = new Int32Array(text.length + 1)
  let count = 0
  for (let offset = 0; offset < text.length; count++) {
    const point = text.codePointAt(offset) ?? 0
    ids[count] = point
    starts[count] = offset
    offset += point > 0xffff ? 2 : 1
  }
  starts[count] = text.length
  return { ids: ids.subarray(0, count), starts: starts.subarray(0, count + 1) }
}

/** Joins two changes if the unchanged text between them isn't longer than either. */
function joinCloseRuns(runs: Run[], aStarts: Int32Array, bStarts: Int32Array): Run[] {
  const size = (run: Run) =>
    Math.max(
      intAt(aStarts, run.aTo) - intAt(aStarts, run.aFrom),
      intAt(bStarts, run.bTo) - intAt(bStarts, run.bFrom),
    )
  const joined: Run[] = []
  for (const run of runs) {
    const last = joined.at(-1)
    const between = last ? intAt(aStarts, run.aFrom) - intAt(aStarts, last.aTo) : 0
    if (last && between <= Math.min(size(last), size(run))) {
      last.aTo = run.aTo
      last.bTo = run.bTo
    } else {
      joined.push({ ...run })
    }
  }
  return joined
}
