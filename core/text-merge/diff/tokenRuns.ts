import { at } from '../at'
import {
  alignByLikeness,
  type LinedTexts,
  type LinePair,
  likenessPairs,
  type Ties,
} from './likeness'
import { anchoredRuns, diffRunsCoarse, type Run, sharedIds, shiftRuns } from './runDiff'
import { groupIntoLines, type LinedTokens } from './tokenLines'
import { shareBudget, type WorkBudget, workBudget } from './workBudget'

export type TokenRunOptions = {
  budget?: number
  /** Tells the tokens that end a line. Without it the lists are compared as they are. */
  lineBreak?: (token: string) => boolean
  /** Lines whose bodies give the same key count as the same line. */
  lineKey?: (body: string) => string
  /** Anchors the comparison on lines and tokens that occur once on both sides. */
  patience?: boolean
  /** How much a line key or a token counts as an anchor. */
  weight?: (key: string) => number
  ties?: Ties
  /** Called when lines could not be paired within the budget. */
  onLineFallback?: () => void
}

/** The changed runs between two token lists, found line by line first. */
export function diffTokenRuns(
  oldTokens: readonly string[],
  newTokens: readonly string[],
  options: TokenRunOptions = {},
): Run[] {
  const budget = workBudget(options.budget)
  const { lineBreak, lineKey, ties = 'pair' } = options
  if (!lineBreak) return pieceRuns({ oldTokens, newTokens, options, budget })

  const [a, b] = groupIntoLines(oldTokens, newTokens, { lineBreak, lineKey })
  const texts = { a, b, ties }
  const pieces = piecesOf(texts, lineRuns(texts, budget, options), { budget, options })
  const unsettled = pieces.filter((piece) => piece.kind === 'unsettled')
  shareBudget(budget, unsettled, (piece, share) => {
    const { aFrom, aTo, bFrom, bTo } = piece.range
    const runs = pieceRuns({
      oldTokens: oldTokens.slice(aFrom, aTo),
      newTokens: newTokens.slice(bFrom, bTo),
      options,
      budget: share,
    })
    piece.runs = shiftRuns(runs, aFrom, bFrom)
  })
  return joinPure(pieces.flatMap((piece) => piece.runs))
}

/** A changed run of lines, with the pairs to compare when they are known already. */
type LineRun = Run & { pairs?: LinePair[] }

function lineRuns(texts: LinedTexts, budget: WorkBudget, options: TokenRunOptions): LineRun[] {
  const { a, b } = texts
  if (!options.patience) return diffRunsCoarse(a.ids, b.ids, budget)

  const all = { aFrom: 0, aTo: a.lines.length, bFrom: 0, bTo: b.lines.length }
  const half = Math.floor(budget.steps / 2)
  const share = { steps: half }
  const aligned = alignByLikeness(texts, all, share)
  if (aligned) {
    budget.steps -= half - share.steps
    return aligned
  }
  const runs = anchoredRuns<LineRun>(a.ids, b.ids, budget, {
    weights: options.weight && a.keys.map(options.weight),
    diffGap: (gap, gapBudget) => {
      const inGap = alignByLikeness(texts, gap, gapBudget)
      if (!inGap) options.onLineFallback?.()
      return inGap
    },
  })
  return runs ?? []
}

/** A range of tokens. An unsettled one still has to be compared token by token. */
type TokenPiece = { kind: 'changed' | 'unsettled'; range: Run; runs: Run[]; size: number }

type PieceContext = { budget: WorkBudget; options: TokenRunOptions }

function piecesOf(texts: LinedTexts, runs: LineRun[], context: PieceContext): TokenPiece[] {
  const pieces: TokenPiece[][] = []
  let oldLine = 0
  let newLine = 0
  for (const run of runs) {
    pieces.push(matchedLines(texts, { oldLine, newLine, oldEnd: run.aFrom }))
    pieces.push(changedLines(texts, run, context))
    oldLine = run.aTo
    newLine = run.bTo
  }
  pieces.push(matchedLines(texts, { oldLine, newLine, oldEnd: texts.a.lines.length }))
  return pieces.flat()
}

/** What still differs in lines with equal keys: tokens that the key ignores, and blank lines. */
function matchedLines(
  { a, b }: LinedTexts,
  { oldLine, newLine, oldEnd }: { oldLine: number; newLine: number; oldEnd: number },
): TokenPiece[] {
  return a.lines.slice(oldLine, oldEnd).flatMap((old, index) => {
    const now = at(b.lines, newLine + index)
    const sameFrom = (oldFrom: number, newFrom: number, oldTo: number) => {
      let same = 0
      while (oldFrom + same < oldTo && a.tokens[oldFrom + same] === b.tokens[newFrom + same]) same++
      return same
    }
    const pieces: TokenPiece[] = []
    const bodyLength = old.bodyEnd - old.start
    const sameLength = bodyLength === now.bodyEnd - now.start
    if (!sameLength || sameFrom(old.start, now.start, old.bodyEnd) < bodyLength) {
      pieces.push(
        unsettled({ aFrom: old.start, aTo: old.bodyEnd, bFrom: now.start, bTo: now.bodyEnd }),
      )
    }
    const breaks = Math.min(old.end - old.bodyEnd, now.end - now.bodyEnd)
    const same = sameFrom(old.bodyEnd, now.bodyEnd, old.bodyEnd + breaks)
    const rest = {
      aFrom: old.bodyEnd + same,
      aTo: old.end,
      bFrom: now.bodyEnd + same,
      bTo: now.end,
    }
    if (rest.aFrom < rest.aTo || rest.bFrom < rest.bTo) pieces.push(changed(rest))
    return pieces
  })
}

/** Each pair of a run stands alone; the lines between pairs stay together. */
function changedLines(texts: LinedTexts, run: LineRun, context: PieceContext): TokenPiece[] {
  const { a, b } = texts
  const { budget, options } = context
  const twoSided = run.aFrom < run.aTo && run.bFrom < run.bTo
  const limit = Math.floor(budget.steps / 4)
  const pairs = run.pairs ?? ((twoSided && likenessPairs(texts, run, { limit, budget })) || [])
  if (pairs.length === 0 && twoSided && options.patience) options.onLineFallback?.()

  const tokenStart = ({ tokens, lines }: LinedTokens, line: number) =>
    lines[line]?.start ?? tokens.length
  const pieces: TokenPiece[] = []
  let { aFrom, bFrom } = run
  const addUpTo = (aTo: number, bTo: number) => {
    const range = {
      aFrom: tokenStart(a, aFrom),
      aTo: tokenStart(a, aTo),
      bFrom: tokenStart(b, bFrom),
      bTo: tokenStart(b, bTo),
    }
    const hasBoth = aFrom < aTo && bFrom < bTo
    if (aFrom < aTo || bFrom < bTo) pieces.push(hasBoth ? unsettled(range) : changed(range))
    aFrom = aTo
    bFrom = bTo
  }
  for (const [oldLine, newLine] of pairs) {
    addUpTo(oldLine, newLine)
    addUpTo(oldLine + 1, newLine + 1)
  }
  addUpTo(run.aTo, run.bTo)
  return pieces
}

function changed(range: Run): TokenPiece {
  return { kind: 'changed', range, runs: [range], size: 0 }
}

function unsettled(range: Run): TokenPiece {
  const size = range.aTo - range.aFrom + (range.bTo - range.bFrom)
  return { kind: 'unsettled', range, runs: [], size }
}

/** Joins insertions that touch, and deletions that touch. */
function joinPure(runs: Run[]): Run[] {
  const joined: Run[] = []
  for (const run of runs) {
    const last = joined.at(-1)
    const touches = last?.aTo === run.aFrom && last.bTo === run.bFrom
    const bothInsert = last?.aFrom === last?.aTo && run.aFrom === run.aTo
    const bothDelete = last?.bFrom === last?.bTo && run.bFrom === run.bTo
    if (last && touches && (bothInsert || bothDelete)) {
      last.aTo = run.aTo
      last.bTo = run.bTo
    } else {
      joined.push({ ...run })
    }
  }
  return joined
}

type Piece = {
  oldTokens: readonly string[]
  newTokens: readonly string[]
  options: TokenRunOptions
  budget: WorkBudget
}

function pieceRuns({ oldTokens, newTokens, options, budget }: Piece): Run[] {
  const [a, b] = sharedIds(oldTokens, newTokens)
  const weights = options.weight && oldTokens.map(options.weight)
  const anchored = options.patience ? anchoredRuns(a, b, budget, { weights }) : null
  return anchored ?? diffRunsCoarse(a, b, budget)
}
