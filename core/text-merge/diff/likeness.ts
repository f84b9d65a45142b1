import { at, intAt } from '../at'
import { isListMark } from './listMark'
import type { Run } from './runDiff'
import type { LinedTokens } from './tokenLines'
import type { WorkBudget } from './workBudget'

/** An old line and the new line it is compared with. */
export type LinePair = [oldLine: number, newLine: number]

/** A changed run of lines whose pairs are compared with each other. */
type LikenessRun = Run & { pairs: LinePair[] }

/** Which reading wins when several pairings are equally good. */
export type Ties = 'pair' | 'skip'

export type LinedTexts = { a: LinedTokens; b: LinedTokens; ties: Ties }

/** The changed runs of a range of lines; nothing when pairing them costs more than the budget. */
export function alignByLikeness(
  texts: LinedTexts,
  range: Run,
  budget: WorkBudget,
): LikenessRun[] | null {
  const { aFrom, aTo, bFrom, bTo } = withoutAlikeEnds(texts, range)
  if (aFrom === aTo && bFrom === bTo) return []
  if (aFrom === aTo || bFrom === bTo) return [{ aFrom, aTo, bFrom, bTo, pairs: [] }]
  const pairs = likenessPairs(texts, { aFrom, aTo, bFrom, bTo }, { limit: budget.steps, budget })
  if (!pairs) return null

  const runs: LikenessRun[] = []
  let open: LikenessRun | null = null
  let a = aFrom
  let b = bFrom
  for (const [oldLine, newLine] of [...pairs, [aTo, bTo] as const]) {
    const isEnd = oldLine === aTo
    const sameKey = isEnd || texts.a.ids[oldLine] === texts.b.ids[newLine]
    if (!open && (oldLine > a || newLine > b || !sameKey)) {
      open = { aFrom: a, aTo: a, bFrom: b, bTo: b, pairs: [] }
    }
    if (open && sameKey) {
      runs.push({ ...open, aTo: oldLine, bTo: newLine })
      open = null
    } else {
      open?.pairs.push([oldLine, newLine])
    }
    a = oldLine + 1
    b = newLine + 1
  }
  return runs
}

function withoutAlikeEnds(texts: LinedTexts, range: Run): Run {
  let { aFrom, aTo, bFrom, bTo } = range
  while (aFrom < aTo && bFrom < bTo && exactlyAlike(texts, aFrom, bFrom)) {
    aFrom++
    bFrom++
  }
  while (aFrom < aTo && bFrom < bTo && exactlyAlike(texts, aTo - 1, bTo - 1)) {
    aTo--
    bTo--
  }
  return { aFrom, aTo, bFrom, bTo }
}

function exactlyAlike({ a, b }: LinedTexts, oldLine: number, newLine: number): boolean {
  if (a.ids[oldLine] !== b.ids[newLine]) return false
  const oldBody = bodyOf(a, oldLine).filter((token) => token !== '')
  const newBody = bodyOf(b, newLine).filter((token) => token !== '')
  return (
    oldBody.length === newBody.length && oldBody.every((token, index) => token === newBody[index])
  )
}

function bodyOf({ tokens, lines }: LinedTokens, line: number): readonly string[] {
  const { start, bodyEnd } = at(lines, line)
  return tokens.slice(start, bodyEnd)
}

/**
 * Pairs lines in order so that the pairs share as much as possible: words first, then keys, then
 * exact equality, then other tokens. Nothing when that takes more work than the limit.
 */
export function likenessPairs(
  texts: LinedTexts,
  { aFrom, aTo, bFrom, bTo }: Run,
  { limit, budget }: { limit: number; budget: WorkBudget },
): LinePair[] | null {
  const { a, b, ties } = texts
  const oldCount = aTo - aFrom
  const newCount = bTo - bFrom
  let work = oldCount * newCount
  if (work > limit) return null

  const holders = new Map<string, { isWord: boolean; lines: { line: number; count: number }[] }>()
  const totals = { words: 0, others: 0 }
  for (let i = 0; i < oldCount; i++) {
    for (const [token, count] of countTokens(a, aFrom + i)) {
      const holder = holders.get(token) ?? { isWord: /[\p{L}\p{N}]/u.test(token), lines: [] }
      holder.lines.push({ line: i, count })
      holders.set(token, holder)
      totals[holder.isWord ? 'words' : 'others'] += count
    }
  }
  const sharedWords = new Int32Array(oldCount * newCount)
  const sharedOthers = new Int32Array(oldCount * newCount)
  for (let j = 0; j < newCount; j++) {
    for (const [token, count] of countTokens(b, bFrom + j)) {
      const holder = holders.get(token)
      if (!holder) continue
      work += holder.lines.length
      if (work > limit) return null
      const shared = holder.isWord ? sharedWords : sharedOthers
      for (const { line, count: oldTimes } of holder.lines) {
        const cell = line * newCount + j
        shared[cell] = intAt(shared, cell) + Math.min(count, oldTimes)
      }
    }
  }
  budget.steps -= work

  // Each weight outdoes everything that a whole chain of pairs can gather below it.
  const most = Math.min(oldCount, newCount) + 1
  const alike = (totals.others + 1) * most
  const sameKey = most * alike
  const word = most * sameKey
  if ((totals.words + 1) * word > Number.MAX_SAFE_INTEGER) return null

  const oldIds = new Set(a.ids.subarray(aFrom, aTo))
  const newIds = new Set(b.ids.subarray(bFrom, bTo))
  const scoreOf = (i: number, j: number) => {
    const words = intAt(sharedWords, i * newCount + j)
    const others = intAt(sharedOthers, i * newCount + j)
    const sameId = a.ids[aFrom + i] === b.ids[bFrom + j]
    if (words === 0 && others === 0 && !sameId) return 0
    // A line that still stands elsewhere was moved, not reworded.
    if (!sameId && (newIds.has(intAt(a.ids, aFrom + i)) || oldIds.has(intAt(b.ids, bFrom + j)))) {
      return 0
    }
    const exact = sameId && exactlyAlike(texts, aFrom + i, bFrom + j)
    return words * word + (sameId ? sameKey : 0) + (exact ? alike : 0) + others * most + 1
  }
  return bestChain({ oldCount, newCount, scoreOf, ties }).map(([i, j]) => [aFrom + i, bFrom + j])
}

function countTokens(side: LinedTokens, line: number): Map<string, number> {
  const { start, bodyEnd } = at(side.lines, line)
  const counts = new Map<string, number>()
  for (let index = start; index < bodyEnd; index++) {
    if (isListMark(side.tokens, index)) continue
    const token = at(side.tokens, index)
    counts.set(token, (counts.get(token) ?? 0) + 1)
  }
  return counts
}

type Scores = {
  oldCount: number
  newCount: number
  scoreOf: (oldIndex: number, newIndex: number) => number
  ties: Ties
}

function bestChain({ oldCount, newCount, scoreOf, ties }: Scores): LinePair[] {
  const width = newCount + 1
  const best = new Float64Array((oldCount + 1) * width)
  const paired = new Float64Array(best.length)
  const read = (table: Float64Array, cell: number) => table[cell] ?? 0
  for (let i = 1; i <= oldCount; i++) {
    for (let j = 1; j <= newCount; j++) {
      const cell = i * width + j
      const score = scoreOf(i - 1, j - 1)
      if (score > 0) paired[cell] = read(best, cell - width - 1) + score
      best[cell] = Math.max(read(best, cell - width), read(best, cell - 1), read(paired, cell))
    }
  }
  const chain: LinePair[] = []
  let i = oldCount
  let j = newCount
  while (i > 0 && j > 0) {
    const cell = i * width + j
    const total = read(best, cell)
    const canPair = read(paired, cell) > 0 && read(paired, cell) === total
    if (canPair && ties === 'pair') chain.push([--i, --j])
    else if (read(best, cell - width) === total) i--
    else if (read(best, cell - 1) === total) j--
    else chain.push([--i, --j])
  }
  return chain.reverse()
}
